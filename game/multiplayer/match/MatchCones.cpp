// The cones of a match: where they stand, and who has taken how many.

#include "game/backend/gamedata/GameData.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/Abilities.h"
#include "game/session/GameSession.h"
#include "game/session/actions/ConeActions.h"
#include "game/session/hud/ConeSpreeManager.h"
#include "game/world/animals/Tiger.h"
#include "game/world/breaking/ShatterScreen.h"
#include "game/world/cones/ConeLocator.h"
#include "game/world/cones/Pickable.h"
#include "platform/net/NetworkView.h"

// ---- Where the next one stands ----

/// Nobody shall find it before his bonnet. A small level may have a car in each area, as at the start: then the cone
/// stands between them.
void Match::PlaceCone() {
    constexpr int tries = 8;
    const auto roomAt = [](const ConeLocator::Place& there) {
        float nearest = Apart;
        for (const NetworkRigidbody* const car : NetworkRigidbody::all)
            nearest = std::min(nearest, Distance(car->object.Position(), there.point));
        return nearest;
    };
    ConeLocator::Place place = ConeLocator::WithRoom(Apart, tries, roomAt);
    const auto between = roomAt(place) < Apart ? ConeLocator::BetweenAreas() : std::nullopt;
    if (between && roomAt(*between) > roomAt(place)) place = *between;
    object.Get<NetworkView>()->Call<&Match::SpawnCone>(Receivers::All, place.point, place.up);
}

void Match::SpawnCone(Vector3 position, Vector3 up) {
    const bool isPlace = IsPossible(position) && IsPossible(up) && up.Length() > 0;
    if (isPlace && session->HasCones() && !session->isGameOver) session->SpawnCone(position, up);
}

Routine Match::spawnCone() {
    co_await RealSeconds(1);
    if (!session->isGameOver) PlaceCone();
}

// ---- Who takes it ----

/// Every machine sees a car take the cone. Only that of its driver counts it.
void Match::coneCollected(NetworkRigidbody* car) {
    const GameSession& game = *GameSession::instance;
    if (car && game.IsReplay && game.gameMode == GameSession::MultiplayerMode) return void(++car->coneCollected);
    if (!IsEnabled() || session->isGameOver || !car) return;
    if (car == session->rigidPlayer.Get()) return CountCone(*car);
    ++car->coneCollected;
    session->coneSpreeCount = 0;
    if (session->coneSpree) session->coneSpree->firstBlood = true;
}

void Match::CountCone(NetworkRigidbody& car) {
    ++car.coneCollected;
    ++session->coneSpreeCount;
    if (Tiger* const tiger = car.object.GetInChildren<Tiger>()) tiger->Notice(Tiger::Cone);
    if (session->coneSpreeCount > 2) {
        car.object.Send("FireToggle");
        GameData::FireRizid();
    }
    if (session->coneSpree) session->coneSpree->ProcessSpree(session->coneSpreeCount);
    if (session->nextCone) GameData::ConeCollectedAt(session->nextCone->Position());
    object.Get<NetworkView>()->Call<&Match::ICollectTheCone2>(Receivers::All, car.coneCollected,
                                                              session->abilities->effectTaken);
    RoomClient& client = Rooms::Client(); // who has missed a cone, since he came just then, reads the right number here
    client.Publish(client.Me(), {PlayerKeys::Score.Is(car.coneCollected)});
}

/// For the replay, in which the cars tell it.
void Match::LogCount(const RoomPlayer& driver) {
    const Object* const car = CarOf(&driver);
    const NetworkRigidbody* const body = car ? car->Get<NetworkRigidbody>() : nullptr;
    if (body && body->sessionId != 0) LogCount(*body, PlayerKeys::Score.In(driver.properties));
}

void Match::LogCount(const NetworkRigidbody& car, int cones) {
    if (!session->HasCones() || car.coneCollected == cones) return;
    auto action = std::make_shared<ConeCountAction>();
    action->CarId = car.sessionId;
    action->Cones = cones;
    session->Do(std::move(action));
}

/// What another player has put about the cone breaks here, too, and a charge blows away whoever is near.
void Match::BreakEffect(const std::string& effect, const Object* collector) {
    Abilities& abilities = *session->abilities;
    if (abilities.effectIns) abilities.effectIns->Destroy(); // it stood about this cone
    if (effect.empty()) return;
    abilities.ShowEffect(effect);
    if (ShatterScreen* const shell = abilities.effectIns ? abilities.effectIns->Get<ShatterScreen>() : nullptr)
        shell->OnCarHit(session->playerCar.Get(), collector ? collector->Get<NetworkRigidbody>() : nullptr);
}

/// A copy isn't quite where its owner is, and may have just missed the cone that he took.
void Match::LetTakeCone(const Object* car) {
    const NetworkRigidbody* const copy = car ? car->Get<NetworkRigidbody>() : nullptr;
    if (copy && copy->sessionId != 0 && session->StandingCone()) session->CollectCone(copy->sessionId);
}

void Match::ICollectTheCone2(int cones, std::string effect) {
    RoomClient& client = Rooms::Client();
    RoomPlayer* const collector = NetworkView::Caller();
    if (!collector || session->isGameOver) return;
    if (collector != &client.Me()) LetTakeCone(CarOf(collector));
    if (session->nextConePickable) session->nextConePickable->StopRoutines("showCone"); // the master places another one
    const int known = PlayerKeys::Score.In(collector->properties);
    PlayerKeys::Score.Set(collector->properties, std::min(cones, known + 1)); // a changed game could tell any number
    if (NetworkLobby::CountDrivers() > 1) {
        playingAlone = false;
        ++mine.all;
        mine.cones += collector == &client.Me();
    }
    if (collector != &client.Me()) {
        LogCount(*collector);
        BreakEffect(effect, CarOf(collector));
    }
    if (!client.IsMaster() || !session->HasCones()) return;
    StopRoutines("spawnCone");
    StartRoutine(spawnCone());
}

void Match::updateScore(RoomPlayer* player, int score) {
    if (!player) return;
    const bool isMe = player == &Rooms::Client().Me();
    if (PlayerKeys::Watcher.In(player->properties)) { // the master may not know yet
        if (isMe) scoresOfGone[player->id] = score;   // until he has a seat again
        return;
    }
    PlayerKeys::Score.Set(player->properties, score);
    LogCount(*player);
    if (!isMe || score == 0 || !session->rigidPlayer) return;
    // He is back in a match that he had left, and tells the others.
    LogCount(*session->rigidPlayer, score);
    Rooms::Client().Publish(*player, {PlayerKeys::Score.Is(score)});
}
