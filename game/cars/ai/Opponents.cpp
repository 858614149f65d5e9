#include "game/cars/ai/Opponents.h"

#include "game/cars/ai/OpponentDriver.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/actions/CarActions.h"
#include "game/world/paths/PathDrift.h"
#include "game/world/race/RacingSystem.h"

static const Register<FollowCone> registerFollowCone;
static const Register<InstantiatePrefab> registerInstantiatePrefab;

void FollowCone::Describe(Description<FollowCone>& chaser) {
    chaser.Fields<&FollowCone::name, &FollowCone::looks, &FollowCone::lead>();
}

std::vector<FollowCone::AIPlayerInfo> FollowCone::GetRanking(const std::string& playerName, int playerScore) {
    std::vector<AIPlayerInfo> ranking;
    for (const FollowCone* const chaser : allInstances) {
        const NetworkRigidbody* const car = chaser->object.Get<NetworkRigidbody>();
        ranking.push_back({chaser->name, car ? car->coneCollected : 0, car ? car->sessionId : -1});
    }
    ranking.push_back({playerName, playerScore});
    std::ranges::stable_sort(ranking, {}, &AIPlayerInfo::score);
    return ranking;
}

int FollowCone::PlaceOf(int playerScore) {
    const auto ranking = GetRanking("", playerScore);
    return 1 + int(std::ranges::count_if(ranking, [&](const auto& driver) { return driver.score > playerScore; }));
}

void FollowCone::NewCone(Object* cone) {
    for (const FollowCone* const chaser : allInstances)
        if (AI4OrvikVehiclePhysics* const driver = chaser->object.Get<AI4OrvikVehiclePhysics>())
            driver->OvrideDest = cone;
}

void FollowCone::SetracingLine(RacingLine& line) {
    for (const FollowCone* const chaser : allInstances)
        if (AI4OrvikVehiclePhysics* const driver = chaser->object.Get<AI4OrvikVehiclePhysics>())
            driver->AI.SetRacingLine(&line, chaser->object.Position());
}

void FollowCone::KeepTogether(int playerScore) {
    constexpr float far = 4, most = 0.4f, longestLook = 3; // cones, of the speed, seconds
    for (const FollowCone* const chaser : allInstances) {
        AI4OrvikVehiclePhysics* const driver = chaser->object.Get<AI4OrvikVehiclePhysics>();
        const NetworkRigidbody* const car = chaser->object.Get<NetworkRigidbody>();
        if (!driver || !car) continue;
        const float behind = (float(playerScore - car->coneCollected) + chaser->lead) / far;
        driver->AI.effort = 1 + std::clamp(behind, -1.0f, 1.0f) * most;
        driver->looksAbout = Clamp01(-behind) * longestLook;
    }
}

void InstantiatePrefab::Describe(Description<InstantiatePrefab>& opponents) {
    opponents.Fields<&InstantiatePrefab::cars, &InstantiatePrefab::racers, &InstantiatePrefab::sliders>();
}

/// Beside the player, left and right in turn; in a race on the grid, on a painted path before him.
static Pose StartOf(const GameSession& session, int opponent) {
    if (const RacingSystem* const race = RacingSystem::Current()) return race->GridPlace(opponent);
    if (const PathDrift* const path = PathDrift::Current()) return path->RivalsStart();
    const float side = (opponent % 2 == 0 ? 3.2f : -3.2f) * float(opponent / 2 + 1);
    const auto& [place, ahead] = session.spawnPosition;
    return {place + ahead * Vector3(side, 0, 1), ahead};
}

NetworkRigidbody* InstantiatePrefab::Create(const std::string& driver, int number, const Pose& start) {
    const auto action = std::make_shared<CreateCarAction>();
    action->CarTemplate = driver;
    action->CarId = -1 - number;
    action->IsAI = true;
    action->Pos = start.position;
    action->Forward = start.rotation * Vector3::Forward;
    GameSession::instance->Do(action);
    return action->car.Get();
}

// After a restart they are there already, and only go back.
void InstantiatePrefab::InitAI() {
    GameSession& session = *GameSession::instance;
    const bool isRace = RacingSystem::Current();
    PathDrift* const path = PathDrift::Current();
    if ((!isRace && !path && !session.isVantrel) || session.IsReplay) return;
    const std::vector<std::string>& drivers = isRace ? racers : path ? sliders : cars;
    const std::string folder = path ? "Path/" : session.choice.gameDifficulty + "/";
    const bool areThere = !FollowCone::allInstances.empty();
    for (const auto& made : GetActions<CreateCarAction>(areThere ? session.actions : ActionLog())) {
        const Pose start = StartOf(session, -1 - made->CarId); // the next path begins elsewhere
        made->Pos = start.position;
        made->Forward = start.rotation * Vector3::Forward;
        made->Start(session, true);
    }
    for (int i = 0; i < int(areThere ? 0 : drivers.size()); ++i)
        Create(folder + drivers[std::size_t(i)], i, StartOf(session, i));
    FollowCone::NewCone(session.nextCone.Get()); // only where there is one
    if (path) FollowCone::SetracingLine(*path->line);
    FollowCone::KeepTogether(0);
}

static bool IsFree(const Vector3& start) {
    constexpr float apart = 15; // metres
    return std::ranges::none_of(NetworkRigidbody::all, [&](const NetworkRigidbody* car) {
        return Distance(car->object.Position(), start) < apart;
    });
}

void InstantiatePrefab::KeepLapping() {
    const RacingSystem* const course = RacingSystem::instance.Get();
    if (!course || !GameSession::instance->isHangout) return;
    for (int i = 0; i < int(racers.size()); ++i) {
        const std::string& name = racers[std::size_t(i)];
        const bool isThere =
            std::ranges::any_of(FollowCone::allInstances, [&](const auto* one) { return one->object.name == name; });
        const RacingLineNode place = course->line->GetNode((float(i) + 0.5f) / float(racers.size()));
        if (isThere || !IsFree(place.position)) continue;
        const std::string driver = FollowCone::amongFriends + name;
        NetworkRigidbody* const car = Create(driver, i, {place.position + Vector3::Up * 0.6f, place.rotation});
        if (!car) continue;
        car->ShowToOthers("AICars/" + driver, car->object.Get<FollowCone>()->looks);
        car->object.Get<AI4OrvikVehiclePhysics>()->applyInput = true;
    }
}
