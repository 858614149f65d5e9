/*
 * Leads the player from one press into a match with others. StartQuickPlay() clears the way and
 * starts the QuickPlay() routine, which tries a suitable room on the local network first and
 * otherwise searches by Wish(), asking for less each time. When the attempts are used up,
 * OpenRoom() makes a room of his own. As a guest he is taken to the level by OnJoinedRoom(), as a
 * master by OpenRoom().
 */
#include "game/multiplayer/QuickPlay.h"

#include "game/backend/gamedata/GameData.h"
#include "game/community/clubs/ClubManager.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/session/GameManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/MatchLoader.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/GuiManager.h"
#include "game/world/level/TrackList.h"

void OnlineGame::Describe(Description<OnlineGame>& game) {
    game.Fields<&OnlineGame::name, &OnlineGame::readableName, &OnlineGame::icon, &OnlineGame::roomType>();
}

RoomWish OnlineGame::Wish(int attempt, int rank) const {
    const bool isFree = roomType == "Free"; // where it doesn't matter how many drive
    RoomWish wish{.properties = {RoomKeys::SessionIsBlocked.Is(false), RoomKeys::GameIsPlaying.Is(true),
                                 RoomKeys::Version.Is(NetworkLobby::version), RoomKeys::RoomType.Is(roomType),
                                 RoomKeys::Password.Is("")},
                  .choice = isFree ? RoomWish::Choice::Any : RoomWish::Choice::Oldest};
    // Rooms keep this entry up to date by their drivers alone, so a room with many watchers can
    // still be found.
    if (!isFree) RoomKeys::Full.Set(wish.properties, false);
    // Has to group as the room's own SetRank() does, since only equal numbers match. Near ranks
    // can still miss each other: with a range of 100, 299 and 300 are in groups 2 and 3. A later
    // attempt with another range, or with none, can bring them together.
    const auto group = [rank](float range) { return NetworkLobby::GroupOf(static_cast<float>(rank), range); };
    if (attempt == 1) RoomKeys::HasClub.Set(wish.properties, true);
    if (attempt == 2) RoomKeys::Rank1.Set(wish.properties, group(NetworkLobby::Range1));
    if (attempt == 3) RoomKeys::Rank2.Set(wish.properties, group(NetworkLobby::Range2));
    if (attempt == 4) RoomKeys::Rank3.Set(wish.properties, group(NetworkLobby::Range3));
    return wish;
}

std::string OnlineGame::RoomNearby() const {
    const auto suits = [this](const NetworkLobby::Room& room) {
        // Compares only whether both are free or both are not, so a football player also finds a
        // cone room.
        return room.Services.empty() && (room.RoomType == "Free") == (roomType == "Free") && room.GameIsPlaying &&
               !room.SessionIsBlocked && room.PlayersCount < room.MaxPlayers && room.Password.empty() &&
               room.Version == NetworkLobby::version &&
               std::ranges::find(NetworkLobby::IgnoreRooms, room.Name) == NetworkLobby::IgnoreRooms.end();
    };
    const auto found = std::ranges::find_if(NetworkLobby::LanRooms, suits);
    return found == NetworkLobby::LanRooms.end() ? "" : found->Name;
}

std::string OnlineGame::NewTrack() const {
    // The arena has to be the answer here, because PropertiesOf() recognises a football room by
    // its track.
    if (roomType == "Soccer") return TrackListData::FootballArena;
    return roomType == "Free" ? TrackListData::GetRandomFreeTracks() : TrackListData::GetRandom();
}

std::string OnlineGame::NameOf(std::string_view roomType) {
    const auto& games = OnlineGames::All();
    const auto game = std::ranges::find(games, roomType, &OnlineGame::roomType);
    return game == games.end() ? "" : Translations::Get(game->readableName);
}

std::string OnlineGame::About(const RoomProperties& room) {
    // A track that this game doesn't know is left out of the text.
    const TrackData* const track = TrackListData::GetDataOf(RoomKeys::GameTrack.In(room));
    std::string about = NameOf(RoomKeys::RoomType.In(room));
    if (track) about += (about.empty() ? "" : "  ·  ") + Translations::Get(track->readableName);
    if (const int seconds = RoomKeys::GameTime.In(room); seconds > 0)
        about += "  ·  " + Translations::Count(seconds / 60, "{number} minutes");
    return about;
}

void NetworkLobby::StartQuickPlay(const OnlineGame& game) {
    if (!NetworkChecker::CheckInternetConnection()) return void(Dialogs::ShowRizidOnlineIsNotAvailableForOffline());
    RoomJoiner::Stop();
    GuiManager::ClearGui();
    RizidClubManager::playsForEvent = false; // unless its club says so
    SetGuiState(game.name);
    GameManager::IsFullReplay = false;
    // An earlier search must not go on beside the new one, as both would enter and leave rooms
    // through the same client.
    StopRoutines("QuickPlay");
    // The routine keeps a pointer to the game, which therefore has to outlive it. OnJoinedRoom()
    // asks quickPlay whether a search is running.
    quickPlay = StartRoutine(QuickPlay(&game));
}

/// Behind the closed shutter, which opens in the garage again when it takes too long. Once he is in somebody's room,
/// OnJoinedRoom() leads him to its match.
Routine NetworkLobby::QuickPlay(const OnlineGame* game) {
    RoomClient& client = Rooms::Client();
    client.LeaveRoom();
    // Counts only searches by wish. A failed try at a nearby room doesn't use up an attempt, but
    // that room is then ignored, so the loop cannot hang on it.
    for (int attempt = 1; attempt <= FindMatchRangRetryCount;) {
        ProgressLoadingMultiLevel::loadLevel(ProgressLoadingMultiLevel::notYetKnown);
        co_await ReachLobby();
        // Repeated in each round, since a room that was entered and left again has cleared the
        // properties.
        FillPlayerProperties();
        const std::string near = game->RoomNearby();
        if (near.empty()) client.JoinAnyRoom(game->Wish(attempt, GameData::Current().rank));
        else client.JoinRoom(near);
        // Ends on success and on failure. OnJoinedRoom() may also have left the room again because
        // no seat was free.
        co_await Until([&client] { return client.State() != RoomState::Joining; });
        if (Rooms::AreWeInside()) co_return;            // else there was none, or it has just become full
        if (!near.empty()) IgnoreRooms.push_back(near); // it may belong to other servers
        else if (++attempt <= FindMatchRangRetryCount) co_await RealSeconds(1);
    }
    co_await OpenRoom(game);
}

/// Unless there is any other for that game by now: company of whatever rank is better than none.
Routine NetworkLobby::OpenRoom(const OnlineGame* game) {
    // PropertiesOf() reads this for the new room. Football needs no entry, as its track decides.
    GameManager::choice.roomType = game->roomType == "Free" ? "Free" : "";
    NewRoom room(game->NewTrack());
    room.beginsAtOnce = true;
    // AnyRank is past the four attempts with a special demand, so only the basic ones remain.
    room.rather = game->Wish(OnlineGame::AnyRank, GameData::Current().rank);
    // Create_Room() gets a copy each time, so the same wishes serve again when the room it found
    // had no seat left.
    do co_await Create_Room(room);
    while (Rooms::Client().State() == RoomState::Leaving); // one that has just become full
    if (!Rooms::AreWeInside()) ProgressLoadingMultiLevel::DoDestroy();
    else if (Rooms::Client().IsMaster()) StartRoutine(LoadLevel(room.track));
}

void NetworkLobby::StopQuickPlay() {
    StopRoutines("QuickPlay");
    StopRoutines("LoadLevel");
    // LoadLevel() was stopped before it could reset this itself. If it stayed true,
    // TakeBackReady() would do nothing from then on.
    isLoading = false;
    ProgressLoadingMultiLevel::DoDestroy();
}
