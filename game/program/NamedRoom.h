#pragma once

#include "game/multiplayer/NetworkLobby.h"

/// Keeps the player in the room that the command line names, also after the servers were away. Where there is none, it is
/// made with the level that is open.
class NamedRoom : public Component {
public:
    std::string name;

    void OnCreate() override;
    void OnFrame() override;

private:
    Routine Stay();
    Routine GoToItsLevel();
    void OnJoined();
    void OnRefused(RoomRefusal code, const std::string& text);

    std::optional<RoomRefusal> refusal;
    std::string latestRefusal;
    bool wasSeen = false; // by others, in this run
};
