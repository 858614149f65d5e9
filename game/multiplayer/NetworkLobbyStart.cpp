#include "game/multiplayer/NetworkLobby.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/loading/MatchLoader.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Debug.h"

Routine NetworkLobby::LoadLevel(std::string track) {
    RoomClient& client = Rooms::Client();
    Debug::Log("=============== load level ", track);
    if (!TrackListData::GetDataOf(track)) { // it comes from another player
        Debug::LogError("there is no track ", track);
        client.LeaveRoom();
        co_return;
    }
    client.Pause();
    client.ForgetBuffered(client.Me()); // what concerned the last level
    client.Publish(client.Me(), {PlayerKeys::GameStarted.Is(true), PlayerKeys::LevelIsLoaded.Is(false)});
    serverStarted = isLoading = true;
    timeAtServerStart = static_cast<float>(client.ClockSeconds());
    const RoomProperties& room = client.room.properties;
    GameManager::choice = {.gameType = "multiplayer",
                           .gameMode = RoomKeys::Mode.In(room),
                           .gameDifficulty = RoomKeys::Difficulty.In(room),
                           .gameLogicType = "multiplayer",
                           .roomType = RoomKeys::RoomType.In(room)};
    GameManager::IsFullReplay = false;
    GameManager::isWatcher = PlayerKeys::Watcher.In(client.Me().properties);
    ProgressLoadingMultiLevel::loadLevel(track);
    co_await Until([] { return ProgressLoadingMultiLevel::levelLoaded; });
    isLoading = false;
}

/// Whoever falls out of a match drives on by himself, there or in the garage.
void NetworkLobby::GoOnAlone(const std::string& scene) {
    const GameSession* const session = GameSession::instance.Get();
    if (!session || session->gameMode != GameSession::MultiplayerMode || session->IsReplay) return;
    GameManager::SetGameLogicType("free");
    GameManager::choice.roomType.clear();
    ProgressLoadingLevel::loadLevel(scene);
}
