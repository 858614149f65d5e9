#include "benchmarks/Tracks.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/ai/Opponents.h"
#include "game/session/GameSession.h"
#include "tests/support/ConeDriver.h"
#include "tests/support/ConeHunter.h"

#include <cstdio>

// Whether chases are fair: which place somebody gets who has never played, when opponents are after the same cones, and
// how many he and the best of them take; on Hard also somebody who has practised.
//
//     benchmark chases                all tracks
//     benchmark chases SkiVarnoRizid  only there

template <class Driver>
static void Chase(const std::string& track, const char* difficulty, const char* who) {
    std::printf("%-20s%-8s%-11s", track.c_str(), difficulty, who);
    for (unsigned seed = 1; seed <= 4; ++seed) {
        GameOnTrack game(track, {.difficulty = difficulty, .mode = "Vantrel", .seed = seed});
        game.Session().playerCar->Add<Driver>();
        game.Finish();
        const int cones = game.Session().rigidPlayer->coneCollected;
        int best = 0;
        for (const FollowCone* rival : FollowCone::allInstances)
            best = std::max(best, rival->object.Get<NetworkRigidbody>()->coneCollected);
        std::printf("  %d. %2d:%2d", FollowCone::PlaceOf(cones), cones, best);
    }
    std::printf("\n");
    std::fflush(stdout);
}

static void Chase(const std::string& track) {
    for (const char* difficulty : {"Easy", "Medium", "Hard"}) Chase<ConeHunter>(track, difficulty, "newcomer");
    Chase<ConeDriver>(track, "Hard", "practised");
}

static const Benchmark chases("chases: places and cones", [] {
    std::printf("\n");
    return OnAllTracks(Chase);
});
