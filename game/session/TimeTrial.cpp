#include "game/session/TimeTrial.h"

#include "game/backend/gamedata/GameData.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/addons/Speedometer.h"
#include "game/cars/ai/Opponents.h"
#include "game/cars/physics/CarMain.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/actions/CarActions.h"
#include "game/session/actions/ConeActions.h"
#include "game/session/hud/ConeSpreeManager.h"
#include "game/session/hud/TimeBonus.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/animals/Tiger.h"
#include "game/world/cones/ConeLocator.h"
#include "platform/physics/Gravity.h"

static const Register<InitializeTimeTrialMode> registerInitializeTimeTrialMode;

void InitializeTimeTrialMode::Describe(Description<InitializeTimeTrialMode>& mode) {
    using M = InitializeTimeTrialMode;
    mode.Fields<&M::timeBonus>();
    mode.Messages<&M::coneCollected, &M::ResetLevel>();
}

void InitializeTimeTrialMode::OnCreate() {
    instance = this;
    SetEnabled(false);
}

// ---- The clock ----

void InitializeTimeTrialMode::OnFrame() {
    GameSession& session = *GameSession::instance;
    if (session.isGameOver || !session.gameStarted || session.IsReplay || session.gamePaused) return;
    session.totalTime = float(Time::Now() - session.startTime);
    if (Time::Now() >= session.lastTime + 1) {
        session.SetTime(session.gameTime - 1);
        session.lastTime = Time::Now();
    }
    if (session.gameTime <= 0) session.ShowGameOver();
}

// ---- Cones ----

/// How long the way to a cone seems to a driver, in metres: turning round to it takes time as well.
static float WayTo(const ConeLocator::Place& cone, const Pose& car) {
    constexpr float turn = 60; // metres for a cone right behind him
    const Vector3 way = cone.point - car.position;
    return way.Length() + std::abs(Heading(car.rotation.Inverse() * way)) / 180 * turn;
}

/// Places are drawn again until one is within reach, or at least the best of some. On ramps cars would fly over it, and
/// where the last one stood it would seem not to have been taken.
static ConeLocator::Place PlaceWithin(float reach, const GameSession& game, const Vector3& from) {
    constexpr float level = 0.97f, beside = 15; // of the way up, 1 is flat; metres
    constexpr int draws = 10;
    const auto effort = [&](const ConeLocator::Place& place) {
        const float way = Distance(place.point, from);
        const bool isAtLast = game.isVantrel && Distance(place.point, game.nextCone->Position()) < beside;
        return way + (Dot(place.up, Gravity::UpAt(place.point)) < level ? reach : 0) +
               (way < beside || isAtLast ? 2 * reach : 0);
    };
    ConeLocator::Place best = ConeLocator::NextCone();
    for (int drawn = 1; drawn < draws && effort(best) > reach; ++drawn) {
        const ConeLocator::Place other = ConeLocator::NextCone();
        if (effort(other) < effort(best)) best = other;
    }
    return best;
}

// Each cone brings as many seconds as the last. The first ones stand ahead, so that nobody begins by turning round. So
// that a good driver's round gets tight as well, the ways grow once he has some cones: the next stands at the end of the
// longest of ever more.
void InitializeTimeTrialMode::spawnCone() {
    constexpr int easy = 3, usual = 15;    // cones that stand ahead, and until they stand far away
    constexpr int atFirst = 40, most = 10; // ways to choose from
    constexpr float reach = 75;            // metres, and two more for each cone
    GameSession& session = *GameSession::instance;
    const Pose car = session.playerCar ? session.playerCar->WorldPose() : session.spawnPosition;
    const int taken = session.rigidPlayer && !session.isVantrel ? session.rigidPlayer->coneCollected : 0;
    const int more = std::max(taken - usual, 0);
    const auto draw = [&] { return PlaceWithin(reach + 2 * float(more), session, car.position); };
    ConeLocator::Place next = draw();
    const bool isEasy = taken < easy && !session.isVantrel;
    for (int way = 0; way < (isEasy ? atFirst : std::min(more / 2, most)); ++way) {
        const ConeLocator::Place other = draw();
        if ((WayTo(other, car) < WayTo(next, car)) == isEasy) next = other;
    }
    session.SpawnCone(next.point, next.up);
}

void InitializeTimeTrialMode::coneCollected(NetworkRigidbody* car) {
    GameSession& session = *GameSession::instance;
    if (!IsEnabled() || NetworkLobby::IsMultiplayer() || session.isGameOver || !car) return;
    const Vector3 taken = session.nextCone ? session.nextCone->Position() : car->object.Position();
    if (!session.IsReplay) spawnCone();
    car->coneCollected += 1;
    if (session.rigidPlayer) FollowCone::KeepTogether(session.rigidPlayer->coneCollected);
    if (car->IsPlayer && car->IsMine) return Score(*car, taken);
    session.coneSpreeCount = 0;
    if (session.coneSpree) session.coneSpree->firstBlood = true;
}

/// Where he has to go now. A replay is only about to put the cone there.
static Vector3 NextPlace(const GameSession& session) {
    if (!session.IsReplay) return session.nextCone ? session.nextCone->Position() : Vector3();
    const auto spawned = GetActions<SpawnConeAction>(session.actions, session.CurrentTime);
    const auto next = std::size_t(session.coneSpawned);
    return next < spawned.size() ? spawned[next]->Pos : Vector3();
}

bool HasToSlide(float speed, float aside) {
    constexpr float fast = 40, inFront = 20;
    return speed > fast && std::abs(aside) > inFront;
}

// The next cone stands already: who has to slide round to it at speed sets the road on fire.
void InitializeTimeTrialMode::Score(NetworkRigidbody& car, const Vector3& cone) {
    GameSession& session = *GameSession::instance;
    GameData::ConeCollectedAt(cone);
    if (!session.isVantrel) {
        const float bonus = std::trunc(car.coneValue + 1);
        session.SetTime(session.gameTime + bonus);
        if (timeBonus && !session.isJumping) timeBonus->Show(int(bonus), cone);
    }
    session.coneSpreeCount += 1;
    if (Tiger* const tiger = session.isJumping ? nullptr : car.object.GetInChildren<Tiger>())
        tiger->Notice(Tiger::Cone);

    const AttachSpeedo* const speedo = car.object.Get<AttachSpeedo>();
    const Vector3 way = NextPlace(session) - car.object.Position();
    const bool isTold = session.isJumping || (session.IsReplay && GetFirstAction<FireAction>(session.actions));
    if (speedo && !isTold && HasToSlide(speedo->speed, Aside(car.object, way))) {
        car.object.Send("FireToggle");
        GameData::FireRizid();
    }
    if (session.coneSpree) session.coneSpree->ProcessSpree(session.coneSpreeCount);
    if (car.coneValue <= 0 || session.IsReplay) return;
    const std::string key = "Cone" + session.choice.gameDifficulty + "Count";
    PlayerPrefsWrapper::SetInt(key, PlayerPrefsWrapper::GetInt(key) + 1);
}

// ---- Once more ----

void InitializeTimeTrialMode::ResetLevel() {
    if (!IsEnabled()) return;
    if (GameManager::IsFullReplay) ReplayPlayer::Instance().RestartFullReplay();
    else GameSession::instance->StartGamePlay();
}
