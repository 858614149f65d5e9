#include "benchmarks/Benchmark.h"
#include "game/cars/ai/ConeDriver.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/world/race/RacingSystem.h"
#include "platform/base/Content.h"
#include "platform/base/Random.h"
#include "platform/device/Network.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"
#include "tests/support/Folders.h"
#include "tests/support/RacePlayer.h"
#include "tests/support/TestFolder.h"

#include <chrono>
#include <cstdio>

// Whether races are fair: how often somebody who has never driven the course beats the opponents, and somebody who knows
// it, in so many races each.
//
//     benchmark races       on all difficulties
//     benchmark races Easy  only there

namespace {

constexpr int count = 30;

/// A race on a new level, with this car for the player.
struct RaceGame {
    RaceGame(const char* difficulty, unsigned seed, const char* car = "StreetComet") {
        Content::Open(CONTENT);
        Network::setting = Network::Setting::Off;
        GameManager::Instance();
        GameManager::SetGameLogicType("race");
        GameManager::choice.gameDifficulty = difficulty;
        Random::Seed(seed);
        PlayerPrefsWrapper::SetString("car_body_model", car);
        Scene::Load("track1");
        for (int i = 0; i < 3; ++i) loop.RunFrame(Time::PhysicsStep);
    }

    void Finish() {
        constexpr int longest = 400; // seconds
        for (int step = 0; step < longest * 50 && !Session().isGameOver; ++step) loop.RunFrame(Time::PhysicsStep);
    }
    static GameSession& Session() { return *GameSession::instance; }

    const TestFolder folder;
    GameLoop loop;
};

void Play(const char* difficulty, bool isPractised) {
    int won = 0, places = 0;
    float seconds = 0;
    for (unsigned seed = 1; seed <= count; ++seed) {
        RaceGame game(difficulty, seed);
        game.Session().playerCar->Add<RacePlayer>().isPractised = isPractised;
        game.Finish();
        won += RacingSystem::instance->order == 1;
        places += RacingSystem::instance->order;
        seconds += game.Session().totalTime;
    }
    std::printf("%-8s%-12s won %2d of %d, place %.1f, %.0f s\n", difficulty, isPractised ? "practised" : "newcomer",
                won, count, float(places) / count, seconds / count);
    std::fflush(stdout);
}

} // namespace

static const Benchmark races("races won", [] {
    std::printf("\n");
    return BestMilliseconds(1, [] {
        for (const char* difficulty : {"Easy", "Medium", "Hard"})
            for (const bool isPractised : {false, true})
                if (Benchmark::IsWanted(difficulty)) Play(difficulty, isPractised);
    });
});
