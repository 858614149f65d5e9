#include "game/multiplayer/QuickPlay.h"

#include "game/backend/gamedata/GameData.h"
#include "game/core/ConfigFile.h"
#include "game/garage/CameraRotate.h"
#include "game/garage/economy/AdManager.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/session/GameManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/MatchLoader.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/GuiManager.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Debug.h"
#include "platform/device/Account.h"

static const Register<MultiplayerQuickPlay> registerQuickPlay;

void MultiplayerQuickPlay::Describe(Description<MultiplayerQuickPlay>& button) {
    button.Messages<&MultiplayerQuickPlay::OnClick>();
}

void MultiplayerQuickPlay::OnClick() {
    if (!NetworkChecker::CheckInternetConnection() || NetworkLobby::version == -1)
        return void(Dialogs::ShowRizidOnlineIsNotAvailableForOffline());
    if (!Account::IsSignedIn() && !ConfigFile::IOSUnderReview) return NetworkChecker::Instance->AskSignIn();
    AdManager::ShowPlayGameAd();
    GuiManager::ClearGui();
    NetworkLobby::SetGuiState("MultiplayerQuickPlay");
    GameManager::IsFullReplay = false;
    GameManager::choice.roomType.clear();
    StopRoutines("QuickPlay");
    StartRoutine(QuickPlay());
}

RoomWish MultiplayerQuickPlay::Wish(int attempt, int rank) {
    RoomWish wish{.properties = {RoomKeys::SessionIsBlocked.Is(false), RoomKeys::GameIsPlaying.Is(true),
                                 RoomKeys::Version.Is(NetworkLobby::version), RoomKeys::RoomType.Is(""),
                                 RoomKeys::Full.Is(false), RoomKeys::Password.Is("")}};
    const auto bucket = [rank](float width) { return static_cast<std::int32_t>(static_cast<float>(rank) / width); };
    if (attempt == 1) RoomKeys::HasClub.Set(wish.properties, true);
    if (attempt == 2) RoomKeys::Rank1.Set(wish.properties, bucket(NetworkLobby::Range1));
    if (attempt == 3) RoomKeys::Rank2.Set(wish.properties, bucket(NetworkLobby::Range2));
    if (attempt == 4) RoomKeys::Rank3.Set(wish.properties, bucket(NetworkLobby::Range3));
    return wish;
}

/// Behind the closed shutter, which opens in the garage again when it takes too long. Once he is in somebody's room, the
/// lobby leads him to its match.
Routine MultiplayerQuickPlay::QuickPlay() {
    RoomClient& client = Rooms::Client();
    NetworkLobby& lobby = *NetworkLobby::Instance;
    client.LeaveRoom();
    for (int attempt = 1; attempt <= NetworkLobby::FindMatchRangRetryCount; ++attempt) {
        if (attempt > 1) co_await RealSeconds(1);
        ProgressLoadingMultiLevel::loadLevel(ProgressLoadingMultiLevel::notYetKnown);
        co_await lobby.ReachLobby();
        Dialogs::DestroyLastProgress();
        NetworkLobby::FillPlayerProperties();
        client.JoinAnyRoom(Wish(attempt, GameData::Current().rank));
        co_await Until([&client] { return client.State() != RoomState::Joining; });
        if (Rooms::AreWeInside()) co_return;
    }
    const std::string track = TrackListData::GetRandom();
    co_await lobby.Create_Room(track);
    co_await Until([&client] { return client.State() != RoomState::Joining; });
    if (Rooms::AreWeInside()) lobby.StartRoutine(lobby.LoadLevel(track));
    else ProgressLoadingMultiLevel::DoDestroy();
}
