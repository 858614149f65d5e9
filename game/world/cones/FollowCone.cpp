/*
 * Sets up the computer's cars that go after the cones, tells them which cone to drive to and ranks
 * them with the player. InitAI makes them through CreateCarAction, and after a restart it starts
 * those actions from the session's log again instead of making new ones. The other functions walk
 * allInstances, so they reach only the chasers that exist at that moment.
 */
#include "game/world/cones/FollowCone.h"

#include "game/cars/ai/ConeDriver.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/actions/CarActions.h"

static const Register<FollowCone> registerFollowCone;
static const Register<InstantiatePrefab> registerInstantiatePrefab;

void FollowCone::Describe(Description<FollowCone>& chaser) { chaser.Fields<&FollowCone::name, &FollowCone::looks>(); }

// The lowest score comes first. The player is added last and the sort is stable, so he stands
// behind chasers with the same score. A chaser without a NetworkRigidbody counts with a score of
// 0.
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
    // Only higher scores count, so equals share a place: against 5 and 3, a player with 3 is
    // second. His own entry never exceeds his score, so it needs no name.
    return 1 + int(std::ranges::count_if(ranking, [&](const auto& driver) { return driver.score > playerScore; }));
}

void FollowCone::NewCone(Object* cone) {
    for (const FollowCone* const chaser : allInstances)
        if (AI4OrvikVehiclePhysics* const driver = chaser->object.Get<AI4OrvikVehiclePhysics>())
            driver->OvrideDest = cone;
}

void InstantiatePrefab::Describe(Description<InstantiatePrefab>& opponents) {
    opponents.Fields<&InstantiatePrefab::cars>();
}

// They stand beside the player, left and right in turn. After a restart they are there already, and only go back.
void InstantiatePrefab::InitAI() {
    GameSession& session = *GameSession::instance;
    if (!session.isVantrel || session.IsReplay) return;
    const bool areThere = !FollowCone::allInstances.empty();
    for (const auto& action : areThere ? session.actions : ActionLog())
        if (dynamic_cast<CreateCarAction*>(action.get())) action->Start(session, true);
    const Quaternion& ahead = session.spawnPosition.rotation;
    for (int i = 0; i < int(areThere ? 0 : cars.size()); ++i) {
        // The integer division moves each pair further out: 3.2, -3.2, 6.4, -6.4.
        const float side = (i % 2 == 0 ? 3.2f : -3.2f) * float(i / 2 + 1);
        auto action = std::make_shared<CreateCarAction>();
        action->CarTemplate = session.choice.gameDifficulty + "/" + cars[std::size_t(i)];
        // Ids run down from -1, so no two of these cars share one.
        action->CarId = -1 - i;
        action->IsAI = true;
        action->Pos = session.spawnPosition.position + ahead * Vector3(side, 0, 1);
        action->Forward = ahead * Vector3::Forward;
        session.Do(std::move(action));
    }
    // This comes last because NewCone passes the cone only to chasers that are there already.
    FollowCone::NewCone(session.nextCone.Get());
}
