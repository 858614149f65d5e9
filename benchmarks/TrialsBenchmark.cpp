#include "benchmarks/Benchmark.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/world/cones/ItemsDesc.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Content.h"
#include "platform/base/Random.h"
#include "platform/device/Network.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"
#include "tests/support/Beginner.h"
#include "tests/support/ConeDriver.h"
#include "tests/support/Folders.h"
#include "tests/support/TestFolder.h"

#include <cstdio>

// Lets a beginner and somebody with practice collect cones on every track for ten minutes each, and prints how many
// seconds they need for one and how long their usual rounds last on each difficulty, in minutes. A round that hasn't ended
// after ten minutes counts as ten.
//
//     benchmark trials         all tracks
//     benchmark trials track1  only there

namespace {

constexpr float longest = 600; // seconds

/// Steers at the next cone with the keys, pulls the handbrake when it lies behind and backs up when something holds the car.
class ConeBeginner : public Beginner {
public:
    static constexpr int callOrder = -1; // after the keys, and before the car
    static void Describe(Description<ConeBeginner>&) {}

    void OnFrame() override {
        const Object* const cone = GameSession::instance->nextCone.Get();
        if (cone && Time::Now() >= nextChoice) Choose(cone->Position());
        Beginner::OnFrame();
    }

private:
    void Choose(const Vector3& cone) {
        const float speed = m_CarControl->Speed();
        const float toCone = DeltaAngle(Heading(object.Forward()), Heading(cone - object.Position()));
        const float distance = Distance(cone, object.Position());
        const float angle =
            distance > 12 && std::abs(toCone) < 60 ? ConeDriver::AngleAround(object, toCone, 6 + speed) : toCone;
        leaves = Time::Now() > mayLeave && std::abs(toCone) > 50 && distance < (leaves ? 25 : 14);
        const int side = leaves ? 0 : angle > 0 ? 1 : -1;
        if (speed > 1 || heldSince == 0) heldSince = Time::Now();
        if (Time::Now() - heldSince > 1.5) {
            Hold({.steer = toCone > 0 ? -1 : 1, .gas = true, .back = true});
            heldSince = nextChoice = Time::Now() + 1.8;
            mayLeave = nextChoice + 3;
            return;
        }
        const bool isAhead = leaves || std::abs(angle) < 7;
        const bool isTooFast = speed > (isAhead ? 22 : std::abs(angle) < 45 ? 13 : 8);
        const bool turnsRound = !isAhead && std::abs(angle) > 60 && speed > 6;
        Hold({.steer = isAhead ? 0 : side,
              .gas = !isTooFast,
              .brake = isTooFast && !isAhead && !turnsRound,
              .handbrake = turnsRound});
        nextChoice = Time::Now() + 0.2;
    }

    bool leaves = false; // too near to turn to the cone, it comes back from farther away
    double nextChoice = 0, heldSince = 0, mayLeave = 0;
};
const Register<ConeBeginner> registerConeBeginner;

struct Played {
    std::vector<float> needed; // seconds for each cone
    std::vector<ItemsDesc::allItems> items;
};

/// How long he needed for each cone, one after the other.
template <class Driver>
Played Collect(const std::string& track) {
    const TestFolder folder;
    GameLoop loop;
    GameManager::Instance();
    GameManager::SetGameLogicType("time");
    GameManager::choice.gameDifficulty = "Easy";
    PlayerPrefsWrapper::SetInt("TutorialEasy", 1);
    Random::Seed(1);
    Scene::Load(track);
    for (int i = 0; i < 5; ++i) loop.RunFrame(Time::PhysicsStep);
    GameSession& session = *GameSession::instance;
    while (!session.gameStarted) loop.RunFrame(Time::PhysicsStep);
    session.playerCar->Add<Driver>();
    std::vector<float> needed;
    int taken = session.coneSpawned;
    float seconds = 0;
    for (int step = 0; step < int(longest / Time::PhysicsStep); ++step) {
        if (step % 500 == 0) session.SetTime(30); // it never ends
        loop.RunFrame(Time::PhysicsStep);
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
    const float mean = longest / float(std::max<std::size_t>(needed.size(), 1));
    std::printf("%10.1f", mean);
    for (const char* difficulty : {"Easy", "Medium", "Hard"}) {
        const auto item = std::ranges::find(items, difficulty, &ItemsDesc::allItems::name);
        std::printf("%7.1f", UsualRound(needed, std::floor(item->itemkeyValue + 1)));
    }
    std::fflush(stdout);
}

void Play(const std::string& track) {
    std::printf("%-20s", track.c_str());
    Print<ConeBeginner>(track);
    Print<ConeDriver>(track);
    std::printf("\n");
}

} // namespace

static const Benchmark trials("trials on all tracks", [] {
    std::printf("\n%-20s%10s%7s%7s%7s%10s%7s%7s%7s\n", "", "beginner", "Easy", "Medium", "Hard", "practised", "Easy",
                "Medium", "Hard");
    return BestMilliseconds(1, [] {
        Content::Open(CONTENT);
        Network::setting = Network::Setting::Off;
        for (const TrackData& track : TrackListData::All())
            if (Benchmark::IsWanted(track.name)) Play(track.name);
    });
});
