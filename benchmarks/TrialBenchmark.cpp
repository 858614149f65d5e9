#include "benchmarks/Benchmark.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/world/cones/FollowCone.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Content.h"
#include "platform/base/Random.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"
#include "tests/support/ConeHunter.h"
#include "tests/support/Folders.h"
#include "tests/support/TestFolder.h"

#include <cstdio>

// Lets somebody who has never played go after cones, against the clock and against opponents, and prints how he does.
//
//     benchmark newcomers                all tracks
//     benchmark newcomers SkiVarnoRizid  only there

namespace {

struct Result {
    int cones = 0, place = 0;
    float seconds = 0;
};

Result Play(const std::string& track, const char* mode, const char* difficulty, unsigned seed) {
    const TestFolder folder;
    GameLoop loop;
    GameManager::Instance();
    GameManager::SetGameLogicType("time");
    GameManager::choice.gameMode = mode;
    GameManager::choice.gameDifficulty = difficulty;
    Random::Seed(seed);
    for (const char* key : {"TutorialEasy", "TutorialMedium", "TutorialHard", "TutorialWars"})
        PlayerPrefsWrapper::SetInt(key, 1);
    PlayerPrefsWrapper::SetString("car_body_model", "StreetComet");
    Scene::Load(track);
    for (int i = 0; i < 5; ++i) loop.RunFrame(Time::PhysicsStep);
    const GameSession& session = *GameSession::instance;
    session.playerCar->Add<ConeHunter>();
    constexpr int longest = 400; // seconds
    for (int step = 0; step < longest * 50 && !session.isGameOver; ++step) loop.RunFrame(Time::PhysicsStep);
    const int cones = session.rigidPlayer->coneCollected;
    return {cones, FollowCone::PlaceOf(cones), session.totalTime};
}

void Compare(const std::string& track) {
    for (const char* difficulty : {"Easy", "Medium", "Hard"}) {
        std::printf("%-20s%-8s", track.c_str(), difficulty);
        for (unsigned seed = 1; seed <= 4; ++seed) {
            const Result trial = Play(track, "Cone Mode", difficulty, seed);
            std::printf("%4.0f s %2d", trial.seconds, trial.cones);
        }
        std::printf("   |");
        for (unsigned seed = 1; seed <= 4; ++seed) {
            const Result chase = Play(track, "Vantrel", difficulty, seed);
            std::printf("  %d. %2d", chase.place, chase.cones);
        }
        std::printf("\n");
        std::fflush(stdout);
    }
}

} // namespace

static const Benchmark newcomers("newcomers after cones", [] {
    std::printf("\nseconds and cones of four trials | places and cones against opponents\n");
    return BestMilliseconds(1, [] {
        Content::Open(CONTENT);
        for (const TrackData& track : TrackListData::All())
            if (Benchmark::IsWanted(track.name)) Compare(track.name);
    });
});
