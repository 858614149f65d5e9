#pragma once

#include "game/multiplayer/NetworkLobby.h"

/// Keeps the player in the room that the command line names, also after the servers were away. Where there is none, it
/// is made with the level that is open, or for a match.
class NamedRoom : public Component {
public:
    std::string name;
    std::string match; // the track of the match that is played there; empty: everybody just drives about

    void OnCreate() override;
    void OnFrame() override;

private:
    Routine Stay();
    Routine GoToItsLevel();
    const std::string& Track() const; // for the room, if it has to be made
    void OnJoined();
    void OnRefused(RoomRefusal code, const std::string& text);
    void OnDisconnected(RoomFarewell why);

    std::optional<RoomRefusal> refusal;
    std::string latestRefusal;
    bool wasSeen = false; // by others, in this run
};
