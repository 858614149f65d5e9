#pragma once

#include "game/multiplayer/NetworkLobby.h"

/// Keeps the player in the room that the command line names until he leaves it himself. Where there is none, it is made
/// for the level given there.
class NamedRoom : public Component {
public:
    std::string name;
    std::string track;       // empty: the player only joins others
    bool isForCones = false; // a match is played there; else everybody just drives about

    void OnStart() override;

private:
    Routine Stay();
    Routine Open();
    Routine DriveAloneMeanwhile();
    void OnJoined() { isInside = true; }
    void OnLeft() { hasLeft = true; }
    void OnRefused(RoomRefusal code, const std::string& text);
    void OnDisconnected(RoomFarewell why);

    std::optional<RoomRefusal> refusal;
    std::string latestRefusal;
    bool isInside = false, hasLeft = false;
};
