#include "game/multiplayer/rooms/OpenRooms.h"

#include "game/core/ConfigFile.h"
#include "game/multiplayer/NetworkLobby.h"
#include "platform/base/Words.h"

void OpenRooms::Update(const std::vector<RoomListing>& changed) {
    areTold = true;
    for (const RoomListing& room : changed) {
        if (room.isGone) rooms.erase(room.name);
        else rooms.insert_or_assign(room.name, room);
    }
}

static bool IsForThisGame(const RoomProperties& room) {
    const bool isSameKind = RoomKeys::Platform.In(room, NetworkLobby::DevicePlatform) == NetworkLobby::DevicePlatform &&
                            RoomKeys::Bundle.In(room, GameConfig::bundleIdentifier()) == GameConfig::bundleIdentifier();
    return isSameKind || RoomKeys::Version.In(room) == NetworkLobby::version;
}

static bool Passes(const RoomListing& room, const std::string& lowerFilter) {
    const auto has = [&](const std::string& text) { return text.find(lowerFilter) != text.npos; };
    return has(room.name) || has(Lower(RoomKeys::PlayerName.In(room.properties))) ||
           has(Lower(RoomKeys::ServerName.In(room.properties)));
}

/// Others may tell what is no number, which has no place in any order.
static double NumberIn(const RoomListing& room, const RoomKey<double>& key) {
    const double told = key.In(room.properties);
    return std::isnan(told) ? 0 : told;
}

/// Each changes places with the first that is further away.
static void PutNeighboursInFront(std::vector<RoomListing>& rooms) {
    auto front = rooms.begin();
    for (auto room = rooms.begin(); room != rooms.end(); ++room)
        if (NetworkLobby::isLocalRoom(room->name)) std::swap(*front++, *room);
}

std::vector<RoomListing> OpenRooms::Sorted(const std::string& hostsFilter) const {
    std::vector<RoomListing> sorted;
    for (const auto& [name, room] : rooms)
        if (IsForThisGame(room.properties) && Passes(room, Lower(hostsFilter))) sorted.push_back(room);
    std::ranges::stable_sort(sorted, std::greater(), [](const RoomListing& room) {
        return std::pair(NumberIn(room, RoomKeys::Version), NumberIn(room, RoomKeys::SessionTime));
    });
    PutNeighboursInFront(sorted);
    return sorted;
}

const RoomListing* OpenRooms::Find(const std::string& name) const {
    const auto found = rooms.find(name);
    return found == rooms.end() ? nullptr : &found->second;
}

std::string OpenRooms::ObstacleTo(const RoomListing& room) {
    if (NetworkLobby::version == -1) return "RizidClubIsNotAvailableInOffline"; // nobody can say whether it fits
    const double version = NumberIn(room, RoomKeys::Version);
    if (version < NetworkLobby::version) return "GameIsOldVersion";
    if (version > NetworkLobby::version) return "UpdateToJoin";
    if (room.players >= room.seats) return "RoomIsFull";
    if (RoomKeys::SessionIsBlocked.In(room.properties)) return "LessThanTwoMinutesLeft";
    return "";
}
