#include "game/multiplayer/QuickPlay.h"

#include "game/backend/gamedata/GameData.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/session/GameManager.h"
#include "game/ui/loading/MatchLoader.h"
#include "game/ui/screens/Dialogs.h"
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
    if (!isFree) RoomKeys::Full.Set(wish.properties, false);
    const auto bucket = [rank](float width) { return static_cast<std::int32_t>(static_cast<float>(rank) / width); };
    if (attempt == 1) RoomKeys::HasClub.Set(wish.properties, true);
    if (attempt == 2) RoomKeys::Rank1.Set(wish.properties, bucket(NetworkLobby::Range1));
    if (attempt == 3) RoomKeys::Rank2.Set(wish.properties, bucket(NetworkLobby::Range2));
    if (attempt == 4) RoomKeys::Rank3.Set(wish.properties, bucket(NetworkLobby::Range3));
    return wish;
}

std::string OnlineGame::NewTrack() const {
    if (roomType == "Soccer") return "SoccerRizid";
    return roomType == "Free" ? TrackListData::GetRandomFreeTracks() : TrackListData::GetRandom();
}

void NetworkLobby::StartQuickPlay(const OnlineGame& game) {
    SetGuiState(game.name);
    GameManager::IsFullReplay = false;
    StopRoutines("QuickPlay");
    StartRoutine(QuickPlay(&game));
}

/// Behind the closed shutter, which opens in the garage again when it takes too long. Once he is in somebody's room,
/// OnJoinedRoom() leads him to its match.
Routine NetworkLobby::QuickPlay(const OnlineGame* game) {
    RoomClient& client = Rooms::Client();
    client.LeaveRoom();
    for (int attempt = 1; attempt <= FindMatchRangRetryCount; ++attempt) {
        if (attempt > 1) co_await RealSeconds(1);
        ProgressLoadingMultiLevel::loadLevel(ProgressLoadingMultiLevel::notYetKnown);
        co_await ReachLobby();
        Dialogs::DestroyLastProgress();
        FillPlayerProperties();
        client.JoinAnyRoom(game->Wish(attempt, GameData::Current().rank));
        co_await Until([&client] { return client.State() != RoomState::Joining; });
        if (Rooms::AreWeInside()) co_return;
    }
    co_await OpenRoom(game, game->NewTrack(), "");
}

void NetworkLobby::StartRoom(const OnlineGame& game, const std::string& track, const std::string& password) {
    SetGuiState(game.name);
    GameManager::IsFullReplay = false;
    ProgressLoadingMultiLevel::loadLevel(ProgressLoadingMultiLevel::notYetKnown);
    StopRoutines("OpenRoom");
    StartRoutine(OpenRoom(&game, track, password));
}

Routine NetworkLobby::OpenRoom(const OnlineGame* game, std::string track, std::string password) {
    const RoomClient& client = Rooms::Client();
    GameManager::choice.roomType = game->roomType == "Free" ? "Free" : "";
    co_await Create_Room(track, "", password);
    co_await Until([&client] { return client.State() != RoomState::Joining; });
    if (Rooms::AreWeInside()) StartRoutine(LoadLevel(track));
    else ProgressLoadingMultiLevel::DoDestroy();
}
