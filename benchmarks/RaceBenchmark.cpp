#include "benchmarks/Tracks.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/ai/OpponentDriver.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/session/GameSession.h"
#include "game/world/race/RacingSystem.h"
#include "platform/scene/Time.h"
#include "tests/support/RacePlayer.h"

#include <cstdio>

// Whether races are fair: how often somebody who has never driven the course beats the opponents, and somebody who
// knows it, in so many races each; and how often each opponent is the best of them.
//
//     benchmark races       on all difficulties
//     benchmark races Easy  only there

namespace {

constexpr int count = 30;

void Play(const char* difficulty, bool isPractised) {
    int won = 0, places = 0;
    float seconds = 0;
    std::map<std::string, int> best;
    for (unsigned seed = 1; seed <= count; ++seed) {
        GameOnTrack game("track1", {.logic = "race", .difficulty = difficulty, .seed = seed});
        game.Session().playerCar->Add<RacePlayer>().isPractised = isPractised;
        game.Finish();
        won += RacingSystem::instance->order == 1;
        places += RacingSystem::instance->order;
        seconds += game.Session().totalTime;
        const auto ranking = RacingSystem::instance->GetRanking();
        ++best[std::ranges::find(ranking.rbegin(), ranking.rend(), false, &RacingSystem::Standing::isPlayer)->name];
    }
    std::printf("%-8s%-12s won %2d of %d, place %.1f, %.0f s;", difficulty, isPractised ? "practised" : "newcomer", won,
                count, float(places) / count, seconds / count);
    for (const auto& [name, times] : best) std::printf(" %s %d", name.c_str(), times);
    std::printf("\n");
    std::fflush(stdout);
}

/// Everybody laps for an hour, the player's car as well.
void Endure(const char* difficulty) {
    GameOnTrack game("track1", {.logic = "race", .difficulty = difficulty});
    RacingSystem& race = *RacingSystem::instance;
    race.requiredLapNumber = 1000;
    Object& own = *game.Session().playerCar;
    own.Add<AI4OrvikVehiclePhysics>().AI.SetRacingLine(race.line.Get(), own.Position());
    std::vector<float> stood(6), longest(6);
    for (int step = 0; step < 3600 * 50; ++step) {
        game.Run(Time::PhysicsStep);
        game.Session().object.Get<RelayGUIInput>()->enableControls = false;
        for (std::size_t i = 0; i < game.Session().cars.size() && game.Session().gameStarted; ++i) {
            const bool stands = game.Session().cars[i]->object.Get<CarControl>()->Speed() < 1.4f;
            stood[i] = stands ? stood[i] + Time::PhysicsStep : 0;
            longest[i] = std::max(longest[i], stood[i]);
        }
    }
    std::printf("%-8s", difficulty);
    for (std::size_t i = 0; i < longest.size(); ++i) {
        const auto& driver = *game.Session().cars[i]->object.Get<AI4OrvikVehiclePhysics>();
        std::printf("%7.1f laps (%.1f s)", driver.AI.progress.Total(), longest[i]);
    }
    std::printf("\n");
    std::fflush(stdout);
}

/// Milliseconds of a usual frame, without its picture, ten seconds after the start.
double FrameOf(const char* logic, bool hasCar) {
    GameOnTrack game("track1", {.logic = logic});
    game.Session().playerCar->Add<RacePlayer>().isPractised = true;
    game.Run(20);
    if (!hasCar) game.Session().playerCar->SetActive(false);
    return BestMilliseconds(10, [&] { game.Run(1); }) / 50;
}

/// Milliseconds of a usual frame in a race. First opponents drive, and tell of their cars what other players would;
/// then copies of other players' cars do the same.
double FrameAmong(std::vector<CarPackage>& told) {
    constexpr int perSecond = 25;
    const bool areOthers = !told.empty();
    GameOnTrack game("track1", {.logic = "race"});
    game.Session().playerCar->Add<RacePlayer>().isPractised = true;
    game.Run(20);
    for (NetworkRigidbody* car : NetworkRigidbody::all) {
        car->IsMine = !areOthers; // the player's own car is led as well, or he would run into others
        if (car->IsMine || !car->IsAI) continue;
        car->OnStart();
        car->ShowName(car->object.name);
        car->object.Get<AI4OrvikVehiclePhysics>()->SetEnabled(false);
    }
    std::size_t heard = 0;
    const auto runSecond = [&] {
        for (int i = 0; i < perSecond; ++i) {
            for (NetworkRigidbody* car : NetworkRigidbody::all) {
                if (areOthers) car->HearCar(told[heard++]);
                else told.push_back(car->TellCar());
            }
            game.Run(1.0f / perSecond);
        }
    };
    return BestMilliseconds(10, runSecond) / 50;
}

} // namespace

static const Benchmark endurance("endurance: laps in an hour, and the longest time that each car stood", [] {
    std::printf("\n");
    return BestMilliseconds(1, [] {
        for (const char* difficulty : {"Easy", "Medium", "Hard"})
            if (Benchmark::IsWanted(difficulty)) Endure(difficulty);
    });
});

static const Benchmark company("a frame with five opponents", [] {
    const double empty = FrameOf("free", false), alone = FrameOf("free", true), race = FrameOf("race", true);
    std::printf("player's car %.3f ms, five opponents %.3f ms: %.1f times ", alone - empty, race - alone,
                (race - alone) / (alone - empty));
    return race;
});

static const Benchmark others("a frame with five other players", [] {
    std::vector<CarPackage> told;
    std::printf("with opponents %.3f ms ", FrameAmong(told));
    return FrameAmong(told);
});

static const Benchmark races("races won", [] {
    std::printf("\n");
    return BestMilliseconds(1, [] {
        for (const char* difficulty : {"Easy", "Medium", "Hard"})
            for (const bool isPractised : {false, true})
                if (Benchmark::IsWanted(difficulty)) Play(difficulty, isPractised);
    });
});
