#include "benchmarks/Benchmark.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/world/paths/PathDrift.h"
#include "platform/base/Content.h"
#include "platform/base/Random.h"
#include "platform/device/Network.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"
#include "tests/support/Folders.h"
#include "tests/support/PathPlayer.h"
#include "tests/support/TestFolder.h"

#include <cstdio>

// How many tries somebody needs for each painted path, and what he gets for it.
//
//     benchmark painted

namespace {

void Drive(const char* difficulty, bool isExpert, float bendSpeed) {
    const TestFolder folder;
    GameLoop loop;
    Content::Open(CONTENT);
    Network::setting = Network::Setting::Off;
    GameManager::Instance();
    GameManager::SetGameLogicType("path");
    GameManager::choice.gameDifficulty = difficulty;
    Random::Seed(1);
    PlayerPrefsWrapper::SetString("car_body_model", "StreetComet");
    Scene::Load(DriftPaths::GetDataOf(difficulty)->track);
    for (int i = 0; i < 3; ++i) loop.RunFrame(Time::PhysicsStep);
    PathPlayer& player = GameSession::instance->playerCar->Add<PathPlayer>();
    player.isExpert = isExpert;
    player.bendSpeed = bendSpeed;
    const PathDrift& drift = *PathDrift::instance;
    int tries = 1;
    std::size_t farthest = 0;
    for (int step = 0; step < 40 * 50 && !GameSession::instance->isGameOver; ++step) {
        const PathRun::State before = drift.Run().state;
        loop.RunFrame(Time::PhysicsStep);
        tries += before == PathRun::Left && drift.Run().state == PathRun::Waiting;
        farthest = std::max(farthest, drift.Run().driven.size());
    }
    const auto ranking = drift.GetRanking();
    const auto& rival = ranking.front().car == 0 ? ranking.back() : ranking.front();
    std::printf("%-8s%-10s %4.0f m/s  %s after %2d tries, %zu of %zu lines, %3d points, %.1f s; %s %d\n", difficulty,
                isExpert ? "expert" : "newcomer", bendSpeed, GameSession::instance->isGameOver ? "through" : "given up",
                tries, farthest, drift.Lines().size(), drift.Points(), drift.Run().Seconds(), rival.name.c_str(),
                rival.score);
    std::fflush(stdout);
}

} // namespace

static const Benchmark paths("painted paths driven", [] {
    std::printf("\n");
    return BestMilliseconds(1, [] {
        for (const bool isExpert : {false, true})
            for (const float speed : {11.0f, 13.0f, 15.0f, 17.0f, 18.0f})
                for (const char* path : {"Easy", "Medium", "Hard"}) Drive(path, isExpert, speed);
    });
});
