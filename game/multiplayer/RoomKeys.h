#pragma once

#include "platform/net/rooms/RoomValues.h"

/// One thing that a room or a player tells everybody, with its type, which counts on the way:
///
///     const int seats = RoomKeys::MaxPlayers.In(client.room.properties);
///     client.Publish(client.Me(), {PlayerKeys::Score.Is(7)}); // for everybody
///     PlayerKeys::Ping.Set(player.properties, 31);            // on this machine only
template <class T>
struct RoomKey {
    const char* name;

    T In(const RoomProperties& properties, T otherwise = {}) const {
        return ValueOf<T>(properties, name, std::move(otherwise));
    }
    bool IsIn(const RoomProperties& properties) const { return properties.contains(name); }
    RoomProperties::value_type Is(T value) const { return {name, RoomValue(std::move(value))}; }
    void Set(RoomProperties& properties, T value) const { properties[name] = std::move(value); }
};

using RoomBytes = std::vector<std::uint8_t>;

/// What a room tells. Its master writes it.
namespace RoomKeys {

constexpr RoomKey<std::string> GameTrack{"gameTrack"}, Difficulty{"Difficulty"}, Mode{"Mode"};
constexpr RoomKey<std::string> RoomType{"RoomType"};                                    // "", "Free" or "Soccer"
constexpr RoomKey<std::int32_t> PlayersCount{"PlayersCount"}, MaxPlayers{"MaxPlayers"}; // without who only looks on
constexpr RoomKey<bool> Full{"Full"};
constexpr RoomKey<bool> GameIsPlaying{"gameIsPlaying"}, SessionIsBlocked{"sessionIsBlocked"};
constexpr RoomKey<double> SessionTime{"sessionTime"}; // when it began, in whole seconds of the servers' clock
constexpr RoomKey<double> MatchEnds{"matchEnds"};     // when its clock has run down, in seconds of the rooms' clock
constexpr RoomKey<std::int32_t> Rank1{"rank1"}, Rank2{"rank2"}, Rank3{"rank3"}; // of its best player, ever coarser
constexpr RoomKey<bool> HasClub{"hasClub"}, ProMode{"proMode"};
constexpr RoomKey<std::string> CycleMap{"cycle_map"};     // "true": another track after each match
constexpr RoomKey<std::string> ServerName{"serverName"};  // what its master calls it; may be empty
constexpr RoomKey<std::int32_t> GameTime{"gameTime"};     // seconds that a match lasts; without it the usual time
constexpr RoomKey<std::string> Password{"room_password"}; // not empty: it has one, which only the server knows
constexpr RoomKey<std::string> ChatSecret{"chatSecret"};  // only who is in it hears what is said there
constexpr RoomKey<std::int32_t> ConeLocatorIndex{"ConeLocatorIndex"}; // ConeLocator::SharedArea()
constexpr RoomKey<std::int32_t> RedTeamScore{"RedTeamScore"}, BlueTeamScore{"BlueTeamScore"};

// Of the master and his machine.
constexpr RoomKey<std::string> PlayerName{"playerName"}, Country{"Country"}, Platform{"platform"}, Bundle{"bundle"};
constexpr RoomKey<std::string> Ping{"Ping"}, ServiceVersion{"serviceVersion"};
constexpr RoomKey<double> Version{"version"};

constexpr RoomKey<std::string> Region{"Region"};     // only in the list of all regions' rooms
constexpr RoomKey<std::string> Services{"Services"}; // only of neighbours' rooms: where it is, if it's elsewhere

/// Those that the list of rooms shows.
inline const std::vector<std::string> Listed = {
    "playerName",   "gameTrack",      "Ping",          "gameIsPlaying", "sessionTime", "sessionIsBlocked",
    "version",      "serviceVersion", "Country",       "platform",      "bundle",      "rank1",
    "rank2",        "rank3",          "hasClub",       "proMode",       "RoomType",    "Full",
    "PlayersCount", "MaxPlayers",     "room_password", "cycle_map",     "serverName"};

} // namespace RoomKeys

/// What a player tells.
namespace PlayerKeys {

constexpr RoomKey<std::string> ID{"ID"}, Bundle{"bundle"}, ClubID{"clubID"}, Platform{"platform"}, CarID{"CarID"};
constexpr RoomKey<float> Rank{"rank"};
constexpr RoomKey<double> Version{"version"};
constexpr RoomKey<bool> Watcher{"watcher"}; // only looks on

// On the way into a match.
constexpr RoomKey<bool> ReadyToStart{"readyToStart"}, GameStarted{"gameStarted"};
constexpr RoomKey<bool> AnyLevelIsLoaded{"LevelIsLoaded"}, LevelIsLoaded{"levelIsLoaded"};
constexpr RoomKey<std::string> State{"state"};
constexpr RoomKey<std::int32_t> Ping{"ping"}; // milliseconds

// In it.
constexpr RoomKey<std::int32_t> FootballTeam{"FootballTeam"}; // 0: none yet, 1: red, 2: blue
constexpr RoomKey<std::int32_t> Score{"score"}, Hat{"hat"}, Snowman{"snowman"};
constexpr RoomKey<double> RallyTime{"rallytime"};
constexpr RoomKey<std::int64_t> ServerTime{"ServerTime"};
constexpr RoomKey<RoomBytes> Image{"Image"}; // his picture, as PNG or JPEG
constexpr RoomKey<std::string> Country{"Country"};
constexpr RoomKey<bool> GameIsPlaying{"gameIsPlaying"};
constexpr RoomKey<double> SessionTime{"sessionTime"};

// Whether he wears a badge, by its picture's name.
constexpr std::pair<RoomKey<bool>, const char*> Badges[] = {{{"SessionVip"}, "VIP_badge32X32"},
                                                            {{"SessionSandKing"}, "SK_badge32X32"},
                                                            {{"SessionBeast"}, "BEAST_badge32X32"},
                                                            {{"SessionClubCar"}, "Club_badge32X32"}};

} // namespace PlayerKeys
