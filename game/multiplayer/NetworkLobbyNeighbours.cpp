/*
 * Games on one local network tell each other of their rooms by broadcast. One routine takes in
 * what has been heard and, about once a second while the player is in a room, sends a fresh
 * description of that room as JSON. What is heard goes into LanRooms, one entry per room name, and
 * an entry that isn't renewed is dropped after some seconds. From LanRooms come the listings of
 * rooms at other services, which are joined with those of the lobby.
 */
#include "game/backend/LocalServices.h"
#include "game/core/ConfigFile.h"
#include "game/multiplayer/NetworkLobby.h"
#include "platform/base/Debug.h"
#include "platform/base/Unicode.h"
#include "platform/device/Network.h"
#include "platform/net/Broadcast.h"
#include "platform/scene/Time.h"

#include <nlohmann/json.hpp>
#include <system_error>

void NetworkLobby::Room::Describe(Description<Room>& room) {
    // LastUpdate is left out, as HearOf sets it by the clock of the machine that hears.
    room.Fields<&Room::Name, &Room::SessionIsBlocked, &Room::GameIsPlaying, &Room::PlayersCount, &Room::MaxPlayers,
                &Room::Version, &Room::RoomType, &Room::Password, &Room::CycleMaps, &Room::PlayerName, &Room::Country,
                &Room::GameTrack, &Room::ServerName, &Room::ProMode, &Room::Services>();
}

/// Where neighbours find the services that this game uses; empty: nowhere.
static std::string OpenServices() {
    if (ConfigFile::AreServicesOwn()) return LocalServices::AddressForFriends();
    // An address that starts with 127. would lead each neighbour back to his own machine, so it is
    // told as none.
    return Network::HostOf(ConfigFile::localServices).starts_with("127.") ? "" : ConfigFile::localServices;
}

void NetworkLobby::UpdateMyRoom() {
    const RoomClient& client = Rooms::Client();
    const RoomProperties& room = client.room.properties;
    // Filled anew as a whole, so nothing stays from an earlier room. The password itself isn't
    // broadcast, only that there is one.
    MyRoom = {.Name = client.RoomName(),
              .SessionIsBlocked = RoomKeys::SessionIsBlocked.In(room),
              .GameIsPlaying = RoomKeys::GameIsPlaying.In(room),
              .PlayersCount = RoomKeys::PlayersCount.In(room, static_cast<int>(client.players.size())),
              .MaxPlayers = RoomKeys::MaxPlayers.In(room, client.room.seats),
              .Version = version,
              .RoomType = RoomKeys::RoomType.In(room),
              .Password = RoomKeys::Password.In(room).empty() ? "" : "*",
              .CycleMaps = RoomKeys::CycleMap.In(room) == "true",
              .ProMode = RoomKeys::ProMode.In(room),
              .PlayerName = RoomKeys::PlayerName.In(room),
              .Country = RoomKeys::Country.In(room),
              .GameTrack = RoomKeys::GameTrack.In(room),
              .ServerName = RoomKeys::ServerName.In(room),
              .Services = OpenServices()};
}

static RoomListing ListingOf(const NetworkLobby::Room& room) {
    // The numbers come from the network: 300 becomes 255 instead of wrapping round to 44, and -1
    // becomes 0.
    const auto count = [](int number) { return static_cast<std::uint8_t>(std::clamp(number, 0, 255)); };
    return {.name = room.Name,
            .players = count(room.PlayersCount),
            .seats = RoomOptions().seats, // also for who only looks on
            .isLocked = !room.Password.empty(),
            .properties = {RoomKeys::PlayerName.Is(room.PlayerName), RoomKeys::Country.Is(room.Country),
                           RoomKeys::GameTrack.Is(room.GameTrack), RoomKeys::RoomType.Is(room.RoomType),
                           RoomKeys::ServerName.Is(room.ServerName), RoomKeys::PlayersCount.Is(room.PlayersCount),
                           RoomKeys::MaxPlayers.Is(room.MaxPlayers), RoomKeys::Version.Is(room.Version),
                           RoomKeys::GameIsPlaying.Is(room.GameIsPlaying), RoomKeys::ProMode.Is(room.ProMode),
                           RoomKeys::SessionIsBlocked.Is(room.SessionIsBlocked), RoomKeys::Services.Is(room.Services)}};
}

std::vector<RoomListing> NetworkLobby::RoomsElsewhere() {
    std::vector<RoomListing> elsewhere;
    // Services is empty here for rooms at the same services, too, since HearOf clears it. A name
    // that the lobby already lists isn't added twice.
    for (const Room& room : LanRooms)
        if (!room.Services.empty() && !LobbyRooms.Find(room.Name)) elsewhere.push_back(ListingOf(room));
    return elsewhere;
}

OpenRooms NetworkLobby::AllRooms() {
    OpenRooms all = LobbyRooms;
    // Changes the copy only; LobbyRooms stays as the lobby told it.
    all.Update(RoomsElsewhere());
    return all;
}

bool NetworkLobby::isLocalRoom(std::string_view name) {
    return std::ranges::find(LanRooms, name, &Room::Name) != LanRooms.end();
}

void NetworkLobby::HearOf(std::string_view announcement, double now) {
    // Without exceptions, broken JSON gives a discarded value, which is no object either.
    if (!Json::parse(announcement, nullptr, false).is_object()) return; // other programs may use the port, too
    std::optional<Room> room = FromJson<Room>(announcement);
    if (!room || room->Name.empty() || room->Name == Rooms::Client().RoomName()) return;
    const bool isAddress = room->Services.starts_with("http://") || room->Services.starts_with("https://");
    const bool isHere = room->Services == OpenServices();
    // The room itself is kept, so isLocalRoom still finds it, but RoomsElsewhere passes over it.
    if (isHere || !isAddress || OneLine(room->Services) != room->Services) room->Services.clear();
    room->LastUpdate = now;
    constexpr std::size_t mostRooms = 100;
    const auto known = std::ranges::find(LanRooms, room->Name, &Room::Name);
    // A known room is replaced together with its time, which keeps it from being forgotten. With
    // 100 rooms in the list new names are ignored, while the known ones are still renewed.
    if (known != LanRooms.end()) *known = *room;
    else if (LanRooms.size() < mostRooms) Debug::Log("Room has been added: ", LanRooms.emplace_back(*room).Name);
}

/// Both once a second: rooms are heard, and the own one is announced.
Routine NetworkLobby::BroadcastRoomName() {
    constexpr std::uint16_t port = 15151;
    constexpr int mostAtOnce = 200; // some program in the network may send without end
    std::optional<Broadcast> neighbours;
    try {
        neighbours.emplace(port);
    } catch (const std::system_error& error) {
        co_return Debug::LogError("no rooms of the local network: ", error.what());
    }
    while (true) {
        std::optional<std::string> heard;
        for (int i = 0; i < mostAtOnce && (heard = neighbours->Hear()); ++i) HearOf(*heard, Time::RealNow());
        // Has to come before the continue below, or the loop would spin without ever giving the
        // frame back.
        co_await RealSeconds(1);
        // UpdateMyRoom is called here only when MyRoom has a name already, so the first one has to
        // be set before.
        if (MyRoom.Name.empty() || !Rooms::AreWeInside()) continue;
        UpdateMyRoom();
        neighbours->Say(ToJson(MyRoom));
    }
}

/// One a frame.
void NetworkLobby::ForgetSilentRoom(double now) {
    constexpr double mostSilence = 5; // seconds
    // At 20 a room last heard at 14.9 goes, and one heard at 15 stays. Both times have to come
    // from the same clock, Time::RealNow().
    const auto silent =
        std::ranges::find_if(LanRooms, [now](const Room& room) { return room.LastUpdate < now - mostSilence; });
    if (silent == LanRooms.end()) return;
    Debug::Log("Room deleted by timeout: ", silent->Name);
    LanRooms.erase(silent);
}
