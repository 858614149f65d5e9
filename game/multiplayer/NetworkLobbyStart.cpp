/*
 * Brings the players of a room into a match together, and out of it when the connection ends.
 * DoStartGame() marks the local player ready on all machines; the master's goes on counting and
 * finally calls LoadMatch() everywhere, which starts LoadLevel() on each. If the connection is
 * lost, NoteLoss() keeps what is needed to come back, LeaveLostMatch() lets the player drive on
 * alone, and ReturnToMatch() uses the notes. The isLoading flag and each player's GameStarted
 * property keep these steps from overlapping.
 */
#include "game/community/clubs/ClubManager.h"
#include "game/core/ConfigFile.h"
#include "game/core/Playing.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/session/GameManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/loading/MatchLoader.h"
#include "game/ui/loading/Shutter.h"
#include "game/ui/screens/Dialogs.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Debug.h"
#include "platform/net/NetworkView.h"
#include "platform/scene/Scene.h"

// ---- Ready? ----

bool NetworkLobby::IsReady(const RoomPlayer& player) { return PlayerKeys::ReadyToStart.In(player.properties); }

// Watchers have to be ready, too, since nobody is left out here.
bool NetworkLobby::allPlayersAreReadyToStart() {
    return std::ranges::all_of(Rooms::Client().players, [](const auto& entry) { return IsReady(entry.second); });
}

void NetworkLobby::playerIsReadyToStart(RoomPlayer* player, std::string /*name*/) {
    if (player && player == NetworkView::Caller()) PlayerKeys::ReadyToStart.Set(player->properties, true);
}

// Needs no player as an argument: whoever calls can only take back his own word.
void NetworkLobby::playerIsNotReady() {
    if (RoomPlayer* const player = NetworkView::Caller()) PlayerKeys::ReadyToStart.Set(player->properties, false);
}

/// The master's count ends with it.
void NetworkLobby::TakeBackReady() {
    // Once the level is loading it is too late to step back.
    if (isLoading) return;
    StopRoutine(stateRoutine);
    state.clear();
    NetworkView& everybody = *object.Get<NetworkView>();
    everybody.Call<&NetworkLobby::playerIsNotReady>(Receivers::AllBuffered);
    // Only the master clears the number. When a guest steps back, the master's count goes on, and
    // at 0 the match begins for him as well.
    if (Rooms::Client().IsMaster()) everybody.Call<&NetworkLobby::ServerCountToStart>(Receivers::All, -1);
}

// -1 stands for no count at all.
void NetworkLobby::ServerCountToStart(int count) { serverCounter = count; }

void NetworkLobby::LoadMatch() {
    RoomClient& client = Rooms::Client();
    // The call reaches everybody, also those who came while a match was on and are in it already.
    // Without this they would load the level a second time.
    if (PlayerKeys::GameStarted.In(client.Me().properties)) return; // he is there already
    // Comes before LoadLevel(), which reads there whether he looks on.
    TakeFreeSeat();
    StartRoutine(LoadLevel(RoomKeys::GameTrack.In(client.room.properties)));
}

/// Only the master counts. Who was ready when the last one left may wait for company.
Routine NetworkLobby::DoStartGame() {
    RoomPlayer& me = Rooms::Client().Me();
    // Has to be read before the call below marks him ready, or it would no longer tell whether he
    // was so earlier.
    const bool wasReady = IsReady(me);
    const Ref<NetworkView> everybody = object.Get<NetworkView>();
    everybody->Call<&NetworkLobby::playerIsReadyToStart>(Receivers::AllBuffered, &me, me.nickname);
    // A guest falls out at the first check, after he has said that he is ready. For the master it
    // runs from 15 down to 0, which is 16 rounds with 15 waits of a second.
    for (int count = 15; Rooms::Client().IsMaster(); --count) {
        // A master who was ready before and is now alone would otherwise count as "all ready" and
        // start at once. This way the count runs down and gives others time to join.
        const bool isLeftAlone = wasReady && Rooms::Client().players.size() == 1;
        const bool areAllReady = allPlayersAreReadyToStart() && !isLeftAlone;
        if (!areAllReady) everybody->Call<&NetworkLobby::ServerCountToStart>(Receivers::All, count);
        if (areAllReady || count <= 0) {
            everybody->Call<&NetworkLobby::LoadMatch>(Receivers::All);
            co_return;
        }
        co_await RealSeconds(1);
    }
}

// ---- The match ----

Routine NetworkLobby::LoadLevel(std::string track) {
    RoomClient& client = Rooms::Client();
    Debug::Log("=============== load level ", track);
    const TrackData* const known = TrackListData::GetDataOf(track);
    if (!known) { // it comes from another player
        Debug::LogError("there is no track ", track);
        client.LeaveRoom();
        co_return;
    }
    client.Pause();
    client.ForgetBuffered(client.Me()); // what concerned the last level
    // Has to come after ForgetBuffered(), which also drops the master's buffered send rate. In the
    // other order newcomers would not hear it.
    TellSendRate();
    // From here on newcomers see that the match is on, and a second LoadMatch() does nothing.
    client.Publish(client.Me(), {PlayerKeys::GameStarted.Is(true), PlayerKeys::LevelIsLoaded.Is(false)});
    isLoading = true;
    const RoomProperties& room = client.room.properties;
    // Taken from the room and not from his own earlier choice, so that all play by the same rules.
    GameManager::choice = {.gameType = "multiplayer",
                           .gameMode = RoomKeys::Mode.In(room),
                           .gameDifficulty = RoomKeys::Difficulty.In(room),
                           .gameLogicType = "multiplayer",
                           .roomType = RoomKeys::RoomType.In(room)};
    GameManager::IsFullReplay = false;
    GameManager::isWatcher = PlayerKeys::Watcher.In(client.Me().properties);
    ProgressLoadingMultiLevel::loadLevel(known->name); // whatever the case of its letters
    co_await Until([] { return ProgressLoadingMultiLevel::levelLoaded; });
    isLoading = false;
    // The loading is not broken off when the connection ends, so the loss is dealt with here, once
    // the level stands.
    if (!Rooms::AreWeInside() && IsInMatch()) LeaveLostMatch(); // the connection has ended meanwhile
}

// Watching the replay of a multiplayer match doesn't count as being in one.
bool NetworkLobby::IsInMatch() {
    return Playing::Now().gameMode == Playing::MultiplayerMode && !Playing::Now().IsReplay;
}

/// Whoever falls out of a match drives on by himself, there or in the garage, and is told why by a dialog of that name.
Routine NetworkLobby::GoOnAlone(std::string scene, std::string reason) {
    GameManager::SetGameLogicType("free");
    GameManager::choice.gameMode = "Free Mode";
    GameManager::choice.roomType.clear();
    ProgressLoadingLevel::loadLevel(scene);
    // The name alone is not enough: after OnLeftRoom() the new scene has the same name as the old
    // one, and the dialog would appear before the change. So it also waits until the match is over
    // and the shutter is gone.
    co_await Until([&scene] { return Scene::Name() == scene && !IsInMatch() && !Object::FindFirst<ShutterClass>(); });
    Dialogs::Interrupt(Dialogs::Show(reason, &object));
}

void NetworkLobby::LeaveLostMatch() {
    // Relies on NoteLoss() having run. An empty name means that there is no room to offer, so the
    // dialog only tells of the problem.
    const char* const reason = farewell == RoomFarewell::Replaced ? "PlaysElsewhere"
                               : lostRoom.name.empty()            ? "ProblemInConnectingServer"
                                                                  : "BackToMatch";
    RestartRoutine(GoOnAlone(NetworkChecker::sceneToLoad(), reason));
}

// ---- Back into a room that was lost with the connection ----

void NetworkLobby::NoteLoss(RoomFarewell why) {
    // Emptied first, so that an earlier loss is not offered again when this one doesn't count: he
    // was not cut off, or was alone in the room.
    lostRoom = {};
    if (why != RoomFarewell::Lost || !hasCompany) return;
    // Has to happen before OnLeftRoom(), which empties MyRoom.
    lostRoom.name = MyRoom.Name;
    RoomKeys::Region.Set(lostRoom.properties, connectedRegion);
    if (NetworkChecker::IsVisiting()) RoomKeys::Services.Set(lostRoom.properties, ConfigFile::localServices);
    lostPassword = Rooms::Client().Password();
    wasForEvent = RizidClubManager::playsForEvent;
}

// Tells the caller whether there was a room to ask about.
bool NetworkLobby::AskBack() {
    if (lostRoom.name.empty()) return false;
    Dialogs::Interrupt(Dialogs::Show("BackToMatch", &object));
    return true;
}

void NetworkLobby::ReturnToMatch() {
    RoomJoiner::Return(lostRoom, lostPassword);
    RizidClubManager::playsForEvent = wasForEvent;
}
