/*
 * Keeps the lobby's list of rooms fresh from a web service. DoFetchingWebRooms() asks for the
 * list, has ReadRooms() turn the JSON into listings in the background, and puts them into
 * LobbyRooms before it raises the callback. It has no end of its own and runs until the routine is
 * stopped.
 */
#include "game/backend/messages/WebRooms.h"
#include "game/core/ConfigFile.h"
#include "game/multiplayer/NetworkLobby.h"
#include "platform/base/Debug.h"
#include "platform/device/Network.h"
#include "platform/net/Web.h"
#include "platform/scene/InBackground.h"

#include <nlohmann/json.hpp>

static RoomListing ListingOf(const WebRoomInfo& room) {
    // A listing has 8 bits for each number. Without the limits 300 would wrap around to 44; here
    // it becomes 255, and -1 becomes 0.
    const auto count = [](int number) { return static_cast<std::uint8_t>(std::clamp(number, 0, 255)); };
    RoomListing listing{.name = room.GameId,
                        .players = count(room.ActorNr),
                        .seats = count(room.CreateOptions.MaxPlayers),
                        .properties = room.CreateOptions.CustomProperties};
    listing.isLocked = !RoomKeys::Password.In(listing.properties).empty();
    // The service sends the region beside the properties. It is put among them here so that it
    // stays with the listing.
    RoomKeys::Region.Set(listing.properties, room.Region);
    return listing;
}

// Throws when the reply is not valid JSON. The caller catches that.
static std::vector<RoomListing> ReadRooms(const std::string& reply) {
    std::vector<WebRoomInfo> rooms;
    ReadValue(Json::parse(reply), rooms, nullptr);
    std::vector<RoomListing> listings;
    std::ranges::transform(rooms, std::back_inserter(listings), ListingOf);
    return listings;
}

/// The services may have moved since the last time.
static WebRequest AskForRooms() {
    return {ConfigFile::HttpTo(ConfigFile::WEBROOMS_DOMAIN()) + "/TolvaneRooms/rooms/get_game_list.jsp",
            {{"userId", ConfigFile::UserId()},
             {"multiplayerVersion", Text(int(NetworkLobby::version))},
             {"serviceVersion", NetworkLobby::serviceVersion()},
             {"bundle", GameConfig::bundleIdentifier()},
             {"androidBundleVersionCode", Text(GameConfig::androidBundleVersionCode())}}};
}

Routine NetworkLobby::DoFetchingWebRooms() {
    LobbyRooms.Clear();
    Debug::Log("wait rooms ...");
    while (true) {
        co_await Until(Network::IsThere);
        const WebReply reply = co_await AskForRooms();
        if (!reply.error.empty()) Debug::LogError("get_game_list: ", reply.error);
        else try {
                // Takes a copy of the text, so that the work in the background shares nothing with
                // this routine.
                const auto read = [text = reply.body] { return ReadRooms(text); };
                const std::vector<RoomListing> rooms = co_await InBackground(read);
                // Emptied only after reading has succeeded, so a broken reply cannot cost the
                // player the rooms he sees.
                LobbyRooms.Clear();
                LobbyRooms.Update(rooms);
                Debug::Log("WebRooms count == ", rooms.size());
                OnRoomListCallback.Raise();
            } catch (const std::exception& error) { // the last list stays
                Debug::LogError("Failed to deserialize rooms: ", error.what());
            }
        // Reached after failures as well, so a server in trouble isn't asked without a pause.
        co_await RealSeconds(1);
    }
}
