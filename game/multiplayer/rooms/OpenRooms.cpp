#include "game/multiplayer/rooms/OpenRooms.h"

#include "game/core/ConfigFile.h"
#include "game/multiplayer/NetworkLobby.h"

void OpenRooms::Update(const std::vector<RoomListing>& changed) {
    for (const RoomListing& room : changed) {
        if (room.isGone) rooms.erase(room.name);
        else rooms.insert_or_assign(room.name, room);
    }
}

static bool IsForThisGame(const RoomProperties& room) {
    const bool isSameKind = RoomKeys::Platform.In(room, NetworkLobby::DevicePlatform) == NetworkLobby::DevicePlatform &&
                            RoomKeys::Bundle.In(room) == GameConfig::bundleIdentifier();
    return isSameKind || RoomKeys::Version.In(room) == NetworkLobby::version;
}

std::vector<RoomListing> OpenRooms::Sorted() const {
    std::vector<RoomListing> sorted;
    for (const auto& [name, room] : rooms)
        if (IsForThisGame(room.properties)) sorted.push_back(room);
    std::ranges::stable_sort(sorted, std::greater(), [](const RoomListing& room) {
        return std::pair(RoomKeys::Version.In(room.properties), RoomKeys::SessionTime.In(room.properties));
    });
    return sorted;
}

std::string OpenRooms::ObstacleTo(const RoomListing& room) {
    const double version = RoomKeys::Version.In(room.properties);
    if (version < NetworkLobby::version) return "GameIsOldVersion";
    if (version > NetworkLobby::version) return "UpdateToJoin";
    if (room.players >= room.seats) return "RoomIsFull";
    if (RoomKeys::SessionIsBlocked.In(room.properties)) return "LessThanTwoMinutesLeft";
    return "";
}
