// Those who come to a match and go while it is played.

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/ai/Opponents.h"
#include "game/garage/looks/CarLooks.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/session/actions/CarActions.h"
#include "game/world/breaking/Restock.h"
#include "platform/base/Debug.h"
#include "platform/net/NetworkView.h"

/// The cars of others come by themselves. In the session they can take cones, and their ways are written down.
void Match::TakeInCars() {
    for (NetworkRigidbody* const car : std::vector(NetworkRigidbody::all)) {
        const NetworkView* const view = car->object.Get<NetworkView>();
        if (car->IsMine || car->sessionId != 0 || !view->Owner() || car->looks.empty()) continue;
        car->sessionId = view->id;
        car->IsMultiplayer = true;
        session->cars.emplace_back(car);
        auto action = std::make_shared<CreateCarAction>();
        action->IsAI = car->IsAI;
        action->CarTemplate = (car->IsAI ? FollowCone::amongFriends : "") + car->object.name;
        action->CarId = view->id;
        action->PlayerName = view->Owner()->nickname;
        action->Pos = car->object.Position();
        action->Forward = car->object.Forward();
        action->KeepLooks(*FromJson<CarLooks>(car->looks));
        action->FlagTexture = FlagOf(*view->Owner());
        session->Do(std::move(action));
        if (!car->IsAI) LogCount(*view->Owner());
        ShowTeams();
    }
}

/// How far the match is. It waits with him until his level is there. The master's machine may hang just now, so each
/// driver tells his own cones.
void Match::OnPlayerEntered(RoomPlayer& newcomer) {
    if (!IsEnabled()) return;
    RoomClient& client = Rooms::Client();
    const int cones = PlayerKeys::Score.In(client.Me().properties);
    if (cones > 0) client.Publish(client.Me(), {PlayerKeys::Score.Is(cones)});
    if (!client.IsMaster()) return;
    const auto before = scoresOfGone.find(newcomer.id);
    const bool goesOn = before != scoresOfGone.end() && !session->isGameOver;
    PlayerKeys::Score.Set(newcomer.properties, goesOn ? before->second : 0);
    NetworkView& view = *object.Get<NetworkView>();
    for (auto& [number, player] : client.players)
        view.Call<&Match::updateScore>(newcomer, &player, PlayerKeys::Score.In(player.properties));
    if (const Object* const cone = session->StandingCone())
        view.Call<&Match::SpawnCone>(newcomer, cone->Position(), cone->Forward());
    for (const Restock* const stock : Object::FindAll<Restock>())
        if (stock->told) view.Call<&Match::ShowStock>(newcomer, stock->object.Position(), *stock->told);
}

void Match::ShowStock(Vector3 place, std::int32_t whole) {
    if (Restock* const stock = Restock::At(place)) stock->Fill(whole);
}

/// Whoever has looked on for longest, because there was no seat, drives from now on.
void Match::TakeSeatOfGone() {
    if (!session->isWatcher || session->isGameOver || session->gameTime < Last) return;
    NetworkLobby::Instance->TakeFreeSeat();
    if (GameManager::isWatcher) return;
    if (session->gamePaused) session->TogglePause(); // a driver's menu offers more
    goesOn = {session->gameTime,
              session->StandingCone() ? std::optional(session->nextCone->WorldPose()) : std::nullopt};
    session->StartGamePlay();
}

void Match::GoOn(const Moment& from) {
    mine = {}; // while he looked on he could take none
    session->gameTime = from.timeLeft;
    if (from.cone) session->SpawnCone(from.cone->position, from.cone->rotation * Vector3::Forward);
    RoomPlayer& me = Rooms::Client().Me();
    updateScore(&me, scoresOfGone[me.id]); // he may have driven in it before
}

/// His own, and the opponents that his machine drove.
static void RemoveCarsOf(const RoomPlayer& gone, GameSession& session) {
    for (const Ref<NetworkRigidbody>& car : session.cars) {
        if (!car || !car->IsMultiplayer || RoomClient::OwnerOf(car->sessionId) != gone.number) continue;
        auto action = std::make_shared<DestroyCarAction>();
        action->CarId = car->sessionId;
        session.Do(std::move(action));
    }
}

void Match::OnPlayerLeft(RoomPlayer& player) {
    if (!IsEnabled()) return;
    if (!PlayerKeys::Watcher.In(player.properties)) scoresOfGone[player.id] = PlayerKeys::Score.In(player.properties);
    if (session->isGameOver) goneSinceEnd.push_back(player);
    if (likeButton && winnersCar && winnersCar.Get() == CarOf(&player)) likeButton->SetActive(false);
    RemoveCarsOf(player, *session);
    TakeSeatOfGone();
    RoomClient& client = Rooms::Client();
    if (!client.IsMaster() || NetworkLobby::CountDrivers() > 0) return; // else there is nothing to look at
    for (const auto& [number, watcher] : client.players)
        if (&watcher != &client.Me()) client.Close(watcher);
    client.LeaveRoom();
}

/// A machine that hangs is still in the room, but keeps no clock and places no cones. So everybody says once a second
/// that his is there, and when the master's was silent for long, another one takes over.
void Match::WatchMaster() {
    constexpr std::int64_t silent = 6, fresh = 4; // seconds
    if (!NetworkLobby::EnableSwitchMasterServer || Time::RealNow() < lastSubmitTime + 1) return;
    lastSubmitTime = Time::RealNow();
    RoomClient& client = Rooms::Client();
    const auto now = static_cast<std::int64_t>(client.ClockSeconds()); // which all share
    client.Publish(client.Me(), {PlayerKeys::ServerTime.Is(now)});
    const auto age = [now](const RoomPlayer& player) {
        return now - PlayerKeys::ServerTime.In(player.properties, now);
    };
    const RoomPlayer* const master = client.Master();
    if (!master || client.IsMaster() || age(*master) < silent) return;
    for (const RoomPlayer* const player : NetworkLobby::GetPlayersSortedByServersTimes()) {
        if (!PlayerKeys::ServerTime.IsIn(player->properties) || age(*player) > fresh) continue;
        Debug::Log("Switch master server to ", player->nickname);
        return client.MakeMaster(*player);
    }
}

/// The last one may have gone while everybody waited for him: for the next cone, or the next match.
void Match::OnMasterChanged(RoomPlayer& master) {
    if (!IsEnabled()) return;
    StopRoutines("AutoRestart"); // whoever leads now sees to both
    StopRoutines("spawnCone");
    if (&master != &Rooms::Client().Me()) return;
    TakeClock();
    const RoomProperties& room = Rooms::Client().room.properties;
    const bool isFromBefore = RoomKeys::SessionIsBlocked.In(room) && session->gameTime >= Last;
    if (isFromBefore || !RoomKeys::GameIsPlaying.In(room)) OpenRoom(); // the last one hasn't come as far as that
    if (session->isGameOver) {
        restartCounter = 4;
        StartRoutine(AutoRestart());
    } else if (session->isWayFree && session->nextConePickable && session->HasCones()) {
        const Object* const cone = session->StandingCone();
        if (!cone) StartRoutine(spawnCone());
        else object.Get<NetworkView>()->Call<&Match::SpawnCone>(Receivers::All, cone->Position(), cone->Forward());
    }
}
