#include "benchmarks/Tracks.h"
#include "game/session/GameSession.h"
#include "game/world/cones/ItemsDesc.h"
#include "platform/scene/Time.h"
#include "tests/support/ConeDriver.h"
#include "tests/support/ConeHunter.h"

#include <cstdio>

// Lets a beginner and somebody with practice collect cones on every track for forty minutes each, and prints how many
// seconds they need for one and how long their usual rounds last on each difficulty, in minutes. A round that hasn't
// ended after ten minutes counts as ten.
//
//     benchmark lengths         all tracks
//     benchmark lengths track1  only there

namespace {

constexpr float collecting = 2400, longest = 600; // seconds

struct Played {
    std::vector<float> needed; // seconds for each cone
    std::vector<ItemsDesc::allItems> items;
};

/// How long he needed for each cone, one after the other.
template <class Driver>
Played Collect(const std::string& track) {
    GameOnTrack game(track, {});
    GameSession& session = game.Session();
    while (!session.gameStarted) game.Run(Time::PhysicsStep);
    session.playerCar->Add<Driver>();
    std::vector<float> needed;
    int taken = session.coneSpawned;
    float seconds = 0;
    for (int step = 0; step < int(collecting / Time::PhysicsStep); ++step) {
        if (step % 500 == 0) session.SetTime(30); // it never ends
        game.Run(Time::PhysicsStep);
        seconds += Time::PhysicsStep;
        if (session.coneSpawned == taken) continue;
        taken = session.coneSpawned;
        needed.push_back(seconds);
        seconds = 0;
    }
    return {needed, Object::Find("itemsDesc")->Get<ItemsDesc>()->items};
}

/// Minutes of the usual round: as many begin as cones were taken, each with the next of them.
float UsualRound(const std::vector<float>& needed, float bonus) {
    std::vector<float> rounds;
    for (std::size_t first = 0; first < needed.size(); ++first) {
        float left = 30, played = 0;
        for (std::size_t i = first; played < longest; ++i) {
            const float way = needed[i % needed.size()];
            played += std::min(way, left);
            if (way >= left) break;
            left += bonus - way;
        }
        rounds.push_back(std::min(played, longest) / 60);
    }
    if (rounds.empty()) return 0.5f;
    std::ranges::sort(rounds);
    return rounds[rounds.size() / 2];
}

template <class Driver>
void Print(const std::string& track) {
    const auto [needed, items] = Collect<Driver>(track);
    const float mean = collecting / float(std::max<std::size_t>(needed.size(), 1));
    std::printf("%10.1f", mean);
    for (const char* difficulty : {"Easy", "Medium", "Hard"}) {
        const auto item = std::ranges::find(items, difficulty, &ItemsDesc::allItems::name);
        std::printf("%7.1f", UsualRound(needed, std::floor(item->ValueIn(track) + 1)));
    }
    std::fflush(stdout);
}

void Play(const std::string& track) {
    std::printf("%-20s", track.c_str());
    Print<ConeHunter>(track);
    Print<ConeDriver>(track);
    std::printf("\n");
}

} // namespace

static const Benchmark lengths("lengths of rounds on all tracks", [] {
    std::printf("\n%-20s%10s%7s%7s%7s%10s%7s%7s%7s\n", "", "beginner", "Easy", "Medium", "Hard", "practised", "Easy",
                "Medium", "Hard");
    return OnAllTracks(Play);
});
