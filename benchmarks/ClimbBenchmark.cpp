#include "benchmarks/Tracks.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/ai/LineSplines.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/physics/CarControl.h"
#include "game/session/Abilities.h"
#include "game/session/GameSession.h"
#include "game/world/climbs/TimedClimb.h"
#include "platform/base/Random.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Physics.h"
#include "platform/scene/Time.h"
#include "tests/support/Beginner.h"
#include "tests/support/CarsAndLevels.h"

#include <cstdio>

// How many of eight tries somebody gets up each climb, with each car, and his times: first who has never been there,
// then who has practised and spends his nitrous there.
//
//     benchmark climbs                all
//     benchmark climbs SandDuneDrift  only there

namespace {

constexpr int tries = 8;

struct Climb {
    const char *track, *start, *finish;
};
constexpr Climb all[] = {
    {"SandDuneDrift", "duneStart", "duneFinish"},     {"SandDuneDriftNight", "duneStart", "duneFinish"},
    {"SandDuneDrift", "raceStart", "raceFinish"},     {"SandDuneDriftNight", "raceStart", "raceFinish"},
    {"AircraftCarrier", "climbStart", "climbFinish"},
};

/// From before the first gate to behind the last.
std::vector<Vector3> WayOf(const Object& start, const Object& finish) {
    std::vector<Vector3> way;
    if (const Object* const marked = Object::Find("climbPath")) {
        for (const Object* const mark : marked->Children()) way.push_back(mark->Position());
    } else {
        const Vector3Spline line(
            {start.ToWorld({0, 0, -20}), start.Position(), finish.Position(), finish.ToWorld({0, 0, 20})}, false);
        for (int i = 0; i <= 60; ++i) way.push_back(line.Interpolate(float(i) / 60));
    }
    way.push_back(finish.ToWorld({0, 0, 60}));
    return way;
}

/// Climbs with the arrow keys, seeing the way as it was a fifth of a second ago.
class Climber : public Component {
public:
    bool isPractised = false;
    std::vector<Vector3> way;

    static constexpr int callOrder = -3; // before the Beginner, whose fingers he moves

    void OnFrame() override {
        const float speed = object.Get<CarControl>()->Speed();
        while (next + 1 < way.size() && IsPassed(way[next], way[next + 1])) ++next;
        seen.push_back({AngleTo(5 + speed * 0.6f), AngleTo(10 + speed * 1.6f)});
        while (float(seen.size()) * Time::Delta() > 0.2f) seen.pop_front();
        if (Time::Now() < nextChange) return;
        nextChange = Time::Now() + (isPractised ? 0.1 : 0.2);
        const auto [near, far] = seen.front();
        const float bend = std::abs(far), least = isPractised ? 3 : 5;
        const float wanted = isPractised ? (bend > 45   ? 14
                                            : bend > 25 ? 20
                                                        : 99)
                                         : (bend > 45   ? 13
                                            : bend > 30 ? 19
                                                        : 99);
        object.GetOrAdd<Beginner>().Hold({.steer = std::abs(near) > least ? (near > 0 ? 1 : -1) : 0,
                                          .gas = speed<wanted, .brake = speed> wanted + (isPractised ? 2.5f : 6)});
    }

private:
    struct Sight {
        float near, far; // degrees to the way soon, and later
    };

    bool IsPassed(const Vector3& mark, const Vector3& after) const {
        return Dot(object.Position() - mark, after - mark) > 0;
    }
    float AngleTo(float metres) const {
        Vector3 place = way[next];
        for (std::size_t i = next; i < way.size() && Distance(place, object.Position()) < metres; ++i) place = way[i];
        return DeltaAngle(Heading(object.Forward()), Heading(place - object.Position()));
    }

    std::size_t next = 1;
    std::deque<Sight> seen; // the oldest first
    double nextChange = 0;
};

/// Seconds that he was on the way; -1 when he came off it.
float Try(GameOnTrack& game, const Climb& climb, bool isPractised) {
    constexpr float longest = 120; // seconds
    const Object &start = *Object::Find(climb.start), &finish = *Object::Find(climb.finish);
    GameSession& session = game.Session();
    const Quaternion aside = Quaternion::Euler({0, Random::Between(-5.0f, 5.0f), 0});
    const Vector3 place = start.ToWorld({Random::Between(-2.0f, 2.0f), 0, Random::Between(-28.0f, -18.0f)});
    const auto ground = Physics::Raycast(place + Vector3::Up * 6, -Vector3::Up, 50, {.layers = AllGround()});
    session.rigidPlayer->Teleport((ground ? ground->point : place) + Vector3::Up, start.Rotation() * aside);
    session.playerCar->Send("ResetCarNew"); // as with Return
    game.Run(1);
    Climber& climber = session.playerCar->Add<Climber>();
    climber.isPractised = isPractised;
    climber.way = WayOf(start, finish);
    float began = 0, seconds = -1;
    for (float passed = 0; passed < longest; passed += Time::PhysicsStep) {
        game.Run(Time::PhysicsStep);
        if (began == 0 && TimedClimb::IsOn()) {
            began = session.CurrentTime;
            if (isPractised) session.object.Get<Abilities>()->NosButtonClicked();
        }
        if (began == 0 || TimedClimb::IsOn()) continue;
        const bool isUp = Distance(session.playerCar->Position(), finish.Position()) < 12;
        if (isUp) seconds = session.CurrentTime - began;
        break;
    }
    session.playerCar->Get<Climber>()->Destroy();
    return seconds;
}

void Drive(const Climb& climb, const std::string& car) {
    std::printf("%-20s%-12s%-14s", climb.track, climb.start, car.c_str());
    for (const bool isPractised : {false, true}) {
        GameOnTrack game(climb.track, {.logic = "free", .car = car});
        while (!game.Session().gameStarted) game.Run(0.1f);
        game.Session().object.Get<RelayGUIInput>()->enableControls = false;
        std::vector<float> times;
        int first = 0;
        for (int i = 1; i <= tries; ++i) {
            const float seconds = Try(game, climb, isPractised);
            if (seconds < 0) continue;
            if (first == 0) first = i;
            times.push_back(seconds);
        }
        std::ranges::sort(times);
        if (times.empty()) std::printf("   never up                        ");
        else
            std::printf("   up %d of %d, first at try %d, %5.1f to %5.1f s", int(times.size()), tries, first,
                        times.front(), times.back());
        std::fflush(stdout);
    }
    std::printf("\n");
}

} // namespace

static const Benchmark climbs("climbs against the clock", [] {
    std::printf("\n");
    return BestMilliseconds(1, [] {
        for (const Climb& climb : all)
            if (Benchmark::IsWanted(climb.track))
                for (const std::string& car : AllCars()) Drive(climb, car);
    });
});
