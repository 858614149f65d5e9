/*
 * Fills, publishes and reads the properties by which a network room and its players describe
 * themselves, and reacts as the local player enters, leaves or is refused. Create_Room() fills
 * both sets before it asks for a room; OnJoinedRoom() then decides whether he drives or looks on.
 * Afterwards OnPlayersChanged() is the centre: on the master's machine it hands out football
 * teams, recomputes the totals and publishes them, so that one machine writes them for all.
 * Leaving clears the player's properties, which is why they are filled again before the next
 * attempt.
 */
#include "game/backend/gamedata/GameData.h"
#include "game/community/clubs/ClubManager.h"
#include "game/community/profile/Badges.h"
#include "game/core/ConfigFile.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/storage/SharedValues.h"
#include "game/garage/CarInformations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/session/GameManager.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/social/players/AvatarManager.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/Manager.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Debug.h"
#include "platform/base/Hash.h"
#include "platform/base/Numbers.h"
#include "platform/base/Random.h"
#include "platform/net/NetworkView.h"
#include "platform/scene/Scene.h"

static RoomClient& Client() { return Rooms::Client(); }

/// As "3f2a9c01-77be-4d": so nobody else has it.
static std::string NewRoomName() {
    // Uses the first 14 characters of the secret: "3f2a9c0177be4d…" is cut into 8, 4 and 2. The
    // last substr() throws if there are fewer than 12.
    const std::string digits = NewSecret();
    return digits.substr(0, 8) + '-' + digits.substr(8, 4) + '-' + digits.substr(12, 2);
}

// False, too, while there is no club manager. A true answer therefore allows going through
// instance and joinedClub unchecked, as FillPlayerProperties() does.
static bool IsInClub() {
    const auto& clubs = RizidClubManager::instance;
    return clubs && clubs->joinedClub;
}

// ---- What a room tells ----

std::int32_t NetworkLobby::GroupOf(float rank, float range) { return TruncateToInt(rank / range); }

// The same rank in three group widths. OnlineGame::Wish() looks for equal group numbers made by
// the same GroupOf(), so both sides have to use the same ranges. With a range of 100, ranks 250
// and 299 would share group 2, while 300 would be in group 3.
static void SetRank(RoomProperties& table, float rank) {
    RoomKeys::Rank1.Set(table, NetworkLobby::GroupOf(rank, NetworkLobby::Range1));
    RoomKeys::Rank2.Set(table, NetworkLobby::GroupOf(rank, NetworkLobby::Range2));
    RoomKeys::Rank3.Set(table, NetworkLobby::GroupOf(rank, NetworkLobby::Range3));
}

/// What a new master tells of himself.
static RoomProperties OfMaster() {
    // These entries describe the present master and not the room, so they are published again when
    // another takes over or when his name changes.
    return {RoomKeys::PlayerName.Is(Client().Me().nickname), RoomKeys::Country.Is(homeCountry),
            RoomKeys::Version.Is(NetworkLobby::version), RoomKeys::Platform.Is(NetworkLobby::DevicePlatform),
            RoomKeys::Bundle.Is(GameConfig::bundleIdentifier())};
}

/// Longer matches are for those who take it easy.
static std::string DifficultyOf(int seconds) { return seconds >= 900 ? "Easy" : seconds >= 600 ? "Medium" : "Hard"; }

static RoomProperties PropertiesOf(const NetworkLobby::NewRoom& wanted) {
    // The football arena makes it a football room whatever was chosen before. On any other track
    // the earlier choice holds, even an empty one, which then counts as "Cone Mode" with 4 seats.
    const std::string type = wanted.track == TrackListData::FootballArena ? "Soccer" : GameManager::choice.roomType;
    RoomProperties room = OfMaster();
    RoomKeys::GameTrack.Set(room, wanted.track);
    // 900 seconds give "Easy", 600 "Medium" and 599 "Hard". A length of 0 is "Hard", too, though
    // no GameTime is set for it below.
    RoomKeys::Difficulty.Set(room, DifficultyOf(wanted.seconds));
    RoomKeys::Mode.Set(room, type == "Free" ? "Free Mode" : "Cone Mode");
    RoomKeys::RoomType.Set(room, type);
    RoomKeys::Full.Set(room, false);
    // The creator is the only one in it so far. calculateRoomProperties() later replaces this
    // count, Full, HasClub and the rank groups.
    RoomKeys::PlayersCount.Set(room, 1);
    RoomKeys::MaxPlayers.Set(room, type == "Free" || type == "Soccer" ? 6 : 4);
    RoomKeys::Ping.Set(room, Text(Client().RoundTrip()));
    RoomKeys::GameIsPlaying.Set(room, wanted.beginsAtOnce);
    RoomKeys::SessionIsBlocked.Set(room, false);
    RoomKeys::ChatSecret.Set(room, NewSecret().substr(0, 16));
    RoomKeys::SessionTime.Set(room, static_cast<double>(NetworkLobby::ServerTimeSeconds()));
    RoomKeys::ServiceVersion.Set(room, NetworkLobby::serviceVersion());
    SetRank(room, static_cast<float>(GameData::Current().rank));
    RoomKeys::HasClub.Set(room, IsInClub());
    RoomKeys::ProMode.Set(room, wanted.isPro);
    // The entry only says whether there is a password, and Create_Room() hands over the word
    // itself separately. Quick play asks for rooms where this is empty.
    RoomKeys::Password.Set(room, wanted.password.empty() ? "" : "yes");
    RoomKeys::CycleMap.Set(room, wanted.cyclesMaps ? "true" : "false");
    if (!wanted.title.empty()) RoomKeys::ServerName.Set(room, wanted.title);
    if (wanted.seconds > 0) RoomKeys::GameTime.Set(room, wanted.seconds);
    return room;
}

/// For drivers. The room lets in others, too, who look on.
static int Seats() { return RoomKeys::MaxPlayers.In(Client().room.properties, Client().room.seats); }

void NetworkLobby::calculateRoomProperties(RoomProperties& table) {
    // The lowest rank in the room decides its groups, and watchers count as well. A player without
    // a rank falls back to the lowest so far and so changes nothing: 900, none and 350 give 350.
    float lowest = std::numeric_limits<float>::max();
    const int count = CountDrivers();
    bool hasClub = false;
    for (const auto& [number, player] : Client().players) {
        lowest = std::min(lowest, PlayerKeys::Rank.In(player.properties, lowest));
        hasClub |= !PlayerKeys::ClubID.In(player.properties).empty();
    }
    SetRank(table, lowest);
    RoomKeys::HasClub.Set(table, hasClub);
    // Only drivers fill a room. With 6 seats for drivers, 6 drivers and 2 watchers make it full,
    // and PlayersCount says 6.
    RoomKeys::Full.Set(table, count >= Seats());
    RoomKeys::PlayersCount.Set(table, count);

    auto player = Client().players.begin(); // "pid1", "pid2", … tell servers who is there
    // Goes up to the seats of the room itself, not Seats(), so that watchers are listed as well.
    // With 3 players in a room of 8, "pid4" to "pid8" become "null", which also wipes out the IDs
    // of those who have left.
    for (int seat = 1; seat <= Client().room.seats; ++seat) {
        const bool isTaken = player != Client().players.end();
        table["pid" + std::to_string(seat)] = isTaken ? PlayerKeys::ID.In((player++)->second.properties) : "null";
    }
}

// ---- Into a room and out ----

/// What stands beside his name.
static RoomProperties SignsOfPlayer() {
    RoomProperties signs;
    const bool hasFace = AvatarManager::myAvatar && !PlayerConfig::avatarBan;
    const std::string face = hasFace ? AvatarManager::myAvatar->TakePixels().ToJpeg() : "";
    // Without a picture, or with a ban on it, the entry is still set, but empty. Published in a
    // room, it replaces the picture shown before.
    PlayerKeys::Image.Set(signs, {face.begin(), face.end()});
    // Every badge gets its true or false, not only the pinned one, so that the one pinned before
    // is switched off at the others.
    for (const auto& [key, badge] : PlayerKeys::Badges) key.Set(signs, badge == BadgesSystem::GetPinnedBadge());
    return signs;
}

// Outside a room there is nobody to tell. FillPlayerProperties() takes the same signs along into
// the next one.
void NetworkLobby::TellSigns() {
    if (Rooms::AreWeInside()) Client().Publish(Client().Me(), SignsOfPlayer());
}

// Has to run before each attempt to enter a room, since OnLeftRoom() empties these properties.
void NetworkLobby::FillPlayerProperties() {
    RoomPlayer& me = Client().Me();
    me.nickname = playerName;
    if (me.nickname.empty()) me.nickname = Text("guest", Random::Below(999));
    PlayerKeys::ID.Set(me.properties, ConfigFile::UserId());
    PlayerKeys::Rank.Set(me.properties, static_cast<float>(GameData::Current().rank));
    PlayerKeys::Bundle.Set(me.properties, GameConfig::bundleIdentifier());
    PlayerKeys::Platform.Set(me.properties, "PC"); // for his mark; whom he meets is up to the rooms
    PlayerKeys::CarID.Set(me.properties, CarInformations::GetSelectedCarID());
    PlayerKeys::Version.Set(me.properties, version);
    PlayerKeys::GameStarted.Set(me.properties, false); // a room that he didn't get may have left it
    PlayerKeys::Country.Set(me.properties, homeCountry);
    for (const auto& [key, sign] : SignsOfPlayer()) me.properties[key] = sign;
    PlayerKeys::ClubID.Set(me.properties, IsInClub() ? RizidClubManager::instance->joinedClub->club_info.name : "");
}

// Takes its wishes by value, because they have to outlive the waits in between. The old room is
// left first, and the properties are filled only once the lobby is reached, or leaving would clear
// them again.
Routine NetworkLobby::Create_Room(NewRoom wanted) {
    RoomJoiner::Stop();
    Client().LeaveRoom();
    co_await ReachLobby();
    const LoadingSign sign("CreatingRoom");
    if (version == -1) co_return void(Dialogs::ShowRizidClubIsNotAvailableInOffline());
    FillPlayerProperties();
    // Has to follow FillPlayerProperties(), which sets it to false. Whoever joins later reads it
    // from the master and loads the level at once if it is true.
    PlayerKeys::GameStarted.Set(Client().Me().properties, wanted.beginsAtOnce);
    // The last argument describes an existing room that would do instead. The caller may thus end
    // up as a guest in somebody else's room, so OpenRoom() asks afterwards who is master.
    Client().CreateRoom(wanted.name.empty() ? NewRoomName() : wanted.name,
                        {.password = wanted.password, .properties = PropertiesOf(wanted), .listed = RoomKeys::Listed},
                        wanted.rather);
    // The state stops being Joining on success and on failure alike. The room's name tells the two
    // apart.
    co_await Until([] { return Client().State() != RoomState::Joining; });
    if (Client().RoomName().empty()) Dialogs::ShowLabelMesasge("FailedToCreateRoom");
}

/// Whoever finds no seat looks on.
static bool HasSeat(const RoomPlayer& player) {
    // Seats go by player number, so of two who come at once the lower number gets the last one.
    // With 4 seats and drivers 1, 2, 3 and 5, number 7 finds four before him and looks on.
    const auto driversBefore = std::ranges::count_if(Client().players, [&](const auto& entry) {
        return entry.first < player.number && !PlayerKeys::Watcher.In(entry.second.properties);
    });
    return driversBefore < Seats();
}

void NetworkLobby::TakeFreeSeat() {
    RoomPlayer& me = Client().Me();
    // Counts all drivers and also the watchers who came earlier, as every watcher may try this at
    // the same moment. With 4 seats, 3 drivers and the watchers 5 and 6, number 5 counts 3 and
    // drives, number 6 counts 4 and stays.
    const auto comesFirst = [&](const auto& entry) {
        return !PlayerKeys::Watcher.In(entry.second.properties) || entry.first < me.number;
    };
    if (!PlayerKeys::Watcher.In(me.properties) || std::ranges::count_if(Client().players, comesFirst) >= Seats())
        return;
    // The score goes from the watcher's -1 to 0, which puts him among the drivers in GetPlace()
    // and GetRanking().
    Client().Publish(me, {PlayerKeys::Watcher.Is(false), PlayerKeys::Score.Is(0)});
    GameManager::isWatcher = false;
    OnPlayersChanged();
}

void NetworkLobby::OnJoinedRoom() {
    RoomClient& client = Client();
    const bool looksOn = !HasSeat(client.Me());
    // Quick play wants to drive, not look on. Leaving here, before anything is noted or raised,
    // lets its loop go on with the next attempt.
    if (quickPlay.IsRunning() && looksOn) return client.LeaveRoom(); // somebody was quicker
    MyRoom.Name = client.RoomName();
    serverCounter = -1;
    Rooms::sendRate = Rooms::UsualSendRate; // unless its master has said otherwise
    OnPlayersChanged();
    if (looksOn) client.Publish(client.Me(), {PlayerKeys::Watcher.Is(true), PlayerKeys::Score.Is(-1)});
    const RoomPlayer* const master = client.Master();
    // The creator is left out, since whoever opened the room starts his level himself. A guest
    // follows only when the master is in the match already; otherwise he waits for the count.
    const bool isPlayed = !client.IsMaster() && master && PlayerKeys::GameStarted.In(master->properties);
    if (isPlayed) StartRoutine(LoadLevel(RoomKeys::GameTrack.In(client.room.properties)));
    OnJoinRoomCallback.Raise();
}

void NetworkLobby::OnLeftRoom() {
    if (IsGarage(Scene::Name())) StopRoutine(stateRoutine); // he no longer waits for a match
    else IgnoreRooms.push_back(MyRoom.Name);
    MyRoom = {};
    // Team, score and the watcher's mark belong to that room and must not follow him into the
    // next.
    Client().Me().properties.clear();
    // Whoever leaves in the middle of a match stays in the same scene and drives on there by
    // himself.
    if (IsInMatch()) RestartRoutine(GoOnAlone(Scene::Name(), "LeftTheRoom"));
    OnLeftRoomCallback.Raise();
}

void NetworkLobby::OnRefused(RoomRefusal code, const std::string& text) {
    Debug::Log("no room: ", text);
    // These two count as a failed creation. NoMatch raises neither callback, since finding nothing
    // is an ordinary result of a search and quick play simply tries again.
    const bool wasNew = code == RoomRefusal::NameTaken || code == RoomRefusal::TooMany;
    if (wasNew) OnCreateRoomFailedCallback.Raise(code, text);
    else if (code != RoomRefusal::NoMatch) OnJoinRoomFailedCallback.Raise(code, text);
}

/// Games of different versions would misunderstand each other.
void NetworkLobby::OnPlayerEntered(RoomPlayer& player) {
    // A player who tells no version counts as 0.1, and so is sent away by a master with any other
    // version. Guests send nobody away and only refresh their own view.
    const double his = PlayerKeys::Version.In(player.properties, 0.1);
    if (!Client().IsMaster() || his == version) return OnPlayersChanged();
    Debug::LogError("different version of player ", his, "  -> ", version);
    Client().Close(player);
}

void NetworkLobby::OnPlayersChanged() {
    // Every machine keeps this, not only the master's, because NoteLoss() later asks whether the
    // lost room is worth returning to.
    hasCompany = Client().players.size() > 1;
    if (!Client().IsMaster()) return;
    if (RoomKeys::RoomType.In(Client().room.properties) == "Soccer")
        for (auto& [number, player] : Client().players)
            if (!PlayerKeys::Watcher.In(player.properties)) SetFootballTeam(player);
    // Starts empty, so that only the recomputed entries are sent and title, track and the rest are
    // left alone.
    RoomProperties changed;
    calculateRoomProperties(changed);
    Client().Publish(changed);
}

void NetworkLobby::OnPlayerChanged(RoomPlayer& /*player*/, const RoomProperties& changed) {
    if (PlayerKeys::Watcher.IsIn(changed)) OnPlayersChanged(); // he took a seat, or left it
}

void NetworkLobby::OnMasterChanged(RoomPlayer& master) {
    serverCounter = -1; // nobody counts until the new one is ready
    if (&master != &Client().Me()) return;
    // The room still carries the name, country and platform of the master before him.
    Client().Publish(OfMaster());
    OnPlayersChanged(); // who came while the last one was silent has no team yet
    // DoStartGame() ended on his machine right after it marked him ready, since only a master
    // counts. It has to run again here, or those who are ready would wait for a count that nobody
    // keeps. It begins anew at 15.
    if (PlayerKeys::ReadyToStart.In(master.properties) && !PlayerKeys::GameStarted.In(master.properties))
        NextState("DoStartGame"); // he counts from now on
}

// ---- The players ----

void NetworkLobby::SetFootballTeam(RoomPlayer& player) {
    // A team once given is kept, so that this can run at every change without moving anybody.
    if (PlayerKeys::FootballTeam.IsIn(player.properties)) return;
    const auto count = [](int team) {
        return std::ranges::count_if(Client().players, [team](const auto& entry) {
            return PlayerKeys::FootballTeam.In(entry.second.properties) == team;
        });
    };
    // A tie goes to team 1: the first player gets 1, the second 2, the third 1 again.
    Client().Publish(player, {PlayerKeys::FootballTeam.Is(count(2) < count(1) ? 2 : 1)});
}

void NetworkLobby::EvenFootballTeams() {
    std::vector<RoomPlayer*> teams[3]; // the first are in none
    for (auto& [number, player] : Client().players)
        teams[std::clamp(PlayerKeys::FootballTeam.In(player.properties), 0, 2)].push_back(&player);
    // On a tie team 1 counts as the smaller, and nobody moves. The larger one is therefore never
    // smaller than the other, and the unsigned subtraction below cannot wrap around.
    const int smaller = teams[2].size() < teams[1].size() ? 2 : 1;
    const auto& larger = teams[3 - smaller];
    // Half the difference moves, rounded down: 5 against 2 moves one and gives 4 against 3. The
    // lists were made beforehand, so publishing a new team doesn't disturb the loop.
    for (std::size_t i = 0; i < (larger.size() - teams[smaller].size()) / 2; ++i)
        Client().Publish(*larger[i], {PlayerKeys::FootballTeam.Is(smaller)});
}

void NetworkLobby::SetPlayerInfo(const std::string& name, const std::string& newState) {
    if (!Rooms::AreWeInside()) return;
    object.Get<NetworkView>()->Call<&NetworkLobby::setPlayerInfo>(Receivers::AllBuffered, &Client().Me(), name,
                                                                  newState);
}

void NetworkLobby::setPlayerInfo(RoomPlayer* player, std::string /*name*/, std::string newState) {
    // Each player speaks only for himself: a call that names somebody else, or nobody, is ignored.
    // setPlayerPing() and playerIsReadyToStart() keep the same rule.
    if (player && player == NetworkView::Caller()) PlayerKeys::State.Set(player->properties, newState);
}

void NetworkLobby::OnSendRateChanged(int perSecond) {
    // The rate is the master's to set. The others get it from his call.
    if (!Client().IsMaster()) return;
    Rooms::sendRate = static_cast<float>(perSecond);
    TellSendRate();
}

/// Newcomers hear it, too, until the next match.
void NetworkLobby::TellSendRate() {
    if (Client().IsMaster())
        object.Get<NetworkView>()->Call<&NetworkLobby::changeSendRate>(Receivers::AllBuffered, int(Rooms::sendRate));
}

void NetworkLobby::TellPing() {
    if (!Rooms::AreWeInside()) return;
    RoomPlayer& me = Client().Me();
    // Not buffered, as an old ping is of no use to newcomers.
    object.Get<NetworkView>()->Call<&NetworkLobby::setPlayerPing>(Receivers::All, &me, me.nickname,
                                                                  Client().RoundTrip());
}

Routine NetworkLobby::TellName() {
    if (!Rooms::AreWeInside()) co_return;
    co_await RenewPass(); // or nobody would believe him
    // Asked a second time, as he may have left the room while the pass was being renewed.
    if (!Rooms::AreWeInside()) co_return;
    Client().SetNickname(passName);
    // The master's name also stands in the room's own properties.
    if (Client().IsMaster()) Client().Publish(OfMaster());
}

void NetworkLobby::setPlayerPing(RoomPlayer* player, std::string /*name*/, int ping) {
    if (player && player == NetworkView::Caller()) PlayerKeys::Ping.Set(player->properties, ping);
}

int NetworkLobby::GetPlayerPing(const RoomPlayer& player) { return PlayerKeys::Ping.In(player.properties); }

// Sorts upwards, so the best score comes last and watchers with -1 stand before drivers with 0.
// Equal values keep the order of the player list. The pointers lead into that list and hold only
// as long as those players are in it.
template <class T>
static std::vector<RoomPlayer*> PlayersBy(const RoomKey<T>& key) {
    std::vector<RoomPlayer*> sorted;
    for (auto& [number, player] : Client().players) sorted.push_back(&player);
    std::ranges::stable_sort(sorted, {}, [&](const RoomPlayer* player) { return key.In(player->properties); });
    return sorted;
}

std::vector<RoomPlayer*> NetworkLobby::GetRanking() { return PlayersBy(PlayerKeys::Score); }
std::vector<RoomPlayer*> NetworkLobby::GetPlayersSortedByServersTimes() { return PlayersBy(PlayerKeys::ServerTime); }

int NetworkLobby::CountDrivers() {
    const auto drives = [](const auto& entry) { return !PlayerKeys::Watcher.In(entry.second.properties); };
    return static_cast<int>(std::ranges::count_if(Client().players, drives));
}

// Counts who is strictly better, so equals share a place: scores of 30, 30 and 10 give places 1, 1
// and 3.
int NetworkLobby::GetPlace(const RoomPlayer& player) {
    const int score = PlayerKeys::Score.In(player.properties);
    const auto isBetter = [=](const auto& other) { return PlayerKeys::Score.In(other.second.properties) > score; };
    return 1 + static_cast<int>(std::ranges::count_if(Client().players, isBetter));
}
