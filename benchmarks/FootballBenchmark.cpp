#include "benchmarks/Tracks.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/GameSession.h"
#include "platform/base/Random.h"
#include "platform/physics/RigidBody.h"
#include "platform/scene/Time.h"
#include "tests/support/BallHunter.h"
#include "tests/support/CarsAndLevels.h"

#include <cstdio>

// Where the ball is while four beginners chase it for five minutes, with the fence that a match has and without.
//
//     benchmark football

namespace {

struct Team {
    FootballTeam team;
    const char* places;
};

/// Metres; negative outside. Its corners are round.
float WayToFence(const Vector3& place) {
    constexpr float halfLength = 60.8f, halfWidth = 40.8f, corner = 13;
    const float x = std::abs(place.x) - halfLength + corner, z = std::abs(place.z) - halfWidth + corner;
    return corner - (x > 0 && z > 0 ? std::hypot(x, z) : std::max(x, z));
}

void Play(bool isFenced, unsigned seed) {
    GameOnTrack game("SoccerRizid", {.logic = "free", .seed = seed});
    game.Run(6);
    if (Object* const fence = Object::FindAnywhere("Football/Fence")) fence->SetActive(isFenced);
    std::vector<std::pair<NetworkRigidbody*, const Object*>> players;
    for (const Team& team : {Team{FootballTeam::Red, "RedTeamSpawn"}, Team{FootballTeam::Blue, "BlueTeamSpawn"}})
        for (const char* number : {"1", "2"}) {
            const bool isFirst = players.empty();
            Object& car = isFirst ? *game.Session().playerCar : SpawnCar("StreetComet").object;
            car.GetOrAdd<BallHunter>().team = team.team;
            players.emplace_back(car.Get<NetworkRigidbody>(), Object::Find(std::string(team.places) + number));
            players.back().first->IsMine = true; // so that it may kick
        }
    const auto kickOff = [&] {
        for (const auto& [car, place] : players) {
            const Vector3 start = place->Position() + Vector3(Random::Between(-3, 3), 0, Random::Between(-3, 3));
            car->Teleport(start, Quaternion::Look(Vector3(-start.x, 0, -start.z)));
        }
    };
    kickOff();
    const Object& ball = NetworkBall::MyBall->object;
    int goals = 0, beyond = 0, outside = 0, atFence = 0, resting = 0, frames = 0;
    bool wasThere = true;
    constexpr int length = 300 * 50;
    for (int step = 0; step < length; ++step) {
        game.Run(Time::PhysicsStep);
        const bool isThere = ball.IsActive();
        if (!isThere && wasThere) ++goals;
        if (isThere && !wasThere) kickOff();
        wasThere = isThere;
        if (!isThere) continue;
        const Vector3 place = ball.Position();
        const bool isBeyond = std::abs(place.x) > 56 || std::abs(place.z) > 36;
        const float toFence = WayToFence(place);
        ++frames;
        beyond += isBeyond;
        outside += toFence < 0;
        atFence += toFence > 0 && toFence < 1.7f;
        resting += isBeyond && ball.Get<RigidBody>()->Velocity().Length() < 1;
    }
    const auto share = [frames](int count) { return 100.0 * count / frames; };
    std::printf("%-10s %2u  beyond the lines %4.1f%%, beyond the fence %4.1f%%, beside it %4.1f%%, at rest beyond "
                "the lines %4.1f%%, %d goals\n",
                isFenced ? "fenced" : "open", seed, share(beyond), share(outside), share(atFence), share(resting),
                goals);
    std::fflush(stdout);
}

} // namespace

static const Benchmark football("football: where the ball is", [] {
    std::printf("\n");
    return BestMilliseconds(1, [] {
        for (const bool isFenced : {false, true})
            for (unsigned seed = 1; seed <= 8; ++seed) Play(isFenced, seed);
    });
});
