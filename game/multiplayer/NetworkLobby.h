#pragma once

#include "platform/scene/Only.h"

#include <string>
#include <vector>

/// The way to other players. It answers "not connected" as long as there is no server for rooms.
class NetworkLobby : public Component {
public:
    static inline Only<NetworkLobby> Instance;

    static bool IsMultiplayer() { return false; }

    static inline double version = -1; // of the protocol; -1 while it is not known
    static inline bool UseWebRooms = false;
    static inline bool EnableSwitchMasterServer = true;
    static inline bool FindingBestRegion = false;
    static inline bool isPro = false;
    static inline int FindMatchRangRetryCount = 4;
    static inline float Range1 = 100, Range2 = 1000, Range3 = 10000; // ranks that play together
    static inline std::vector<std::string> IgnoreRooms;

    void Connect() {}
    void Connect(const std::string& /*region*/) {}
    void Disconnect() {}
    void NextState(const std::string& /*state*/) {}
    void SetPlayerInfo(const std::string& /*name*/, const std::string& /*state*/) {} // of this player, for the others
    void OnLevelLoaded() {}
};
