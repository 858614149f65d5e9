#include "benchmarks/Tracks.h"
#include "game/cars/cameras/BoostCamera.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/session/GameSession.h"
#include "platform/physics/Physics.h"
#include "platform/render/Camera.h"
#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"
#include "tests/support/ConeHunter.h"
#include "tests/support/Wanderer.h"

#include <cstdio>

// How well a beginner sees his car on every track, who drives about for three minutes or goes after cones: the share of
// the time in which something hides it, in which it is far from where it should be in the picture, too small or too
// large; in which the view whirls round, or leaps; in trials also the share in which the next cone is in the picture.
//
//     benchmark views                all tracks
//     benchmark views SandDuneDrift  only there, and when it was at its worst

namespace {

class Viewer {
public:
    explicit Viewer(const Object& car) : car(car) {}

    void Watch(const Object* cone) {
        const Camera& eye = *Camera::Main();
        const Vector3 place = eye.object.Position(), middle = car.ToWorld({0, 0.7f, 0}), way = middle - place;
        const Vector3 point = eye.ToScreen(middle);
        const Vector2 share(point.x / UICamera::screenSize.x, point.y / UICamera::screenSize.y);
        const CastOptions picture{.layers = MaskOf(pictureLayer), .triggers = Triggers::Hit};
        Count(Hidden, Physics::Raycast(place, way, way.Length() - 0.5f, picture).has_value());
        Count(Aside, point.z < 0 || std::abs(share.x - 0.5f) > 0.3f || share.y < 0.06f || share.y > 0.7f);
        Count(Small, way.Length() > 15);
        Count(Large, way.Length() < 4.5f);
        const Vector3 ahead = eye.object.Forward();
        const float turn = Angle(ahead, std::exchange(before, ahead));
        const float moved = Distance(way, std::exchange(lastWay, way));
        Count(Leaps, std::abs(turn - std::exchange(lastTurn, turn)) > 2 || moved > 1); // degrees, metres a picture
        Count(Whirls, turn / Time::PhysicsStep > 200);                                 // degrees per second
        const Vector3 goal = cone ? eye.ToScreen(cone->Position()) : Vector3();
        Count(Cone, cone && goal.z > 0 && goal.x > 0 && goal.x < UICamera::screenSize.x && goal.y > 0 &&
                        goal.y < UICamera::screenSize.y);
        coneFrames += cone ? 1 : 0;
        ++frames;
    }

    void Print() const {
        for (int what = Hidden; what < Cone; ++what) std::printf("%8.2f%%", 100.0 * counts[what] / frames);
        if (coneFrames > 0) std::printf("%8.1f%%", 100.0 * counts[Cone] / coneFrames);
        std::printf("\n");
        std::fflush(stdout);
    }

private:
    enum What { Hidden, Aside, Small, Large, Whirls, Leaps, Cone, WhatCount };

    static float Angle(const Vector3& a, const Vector3& b) {
        return std::acos(std::clamp(Dot(a, b), -1.0f, 1.0f)) * RadiansToDegrees;
    }

    void Count(What what, bool is) {
        if (!is) return;
        ++counts[what];
        if (Benchmark::only.empty() || what == Cone || frames < lastTold[what] + 100) return;
        const Vector3 at = car.Position();
        std::printf("    %s at %.0f %.0f %.0f after %.1f s\n", Names[what], at.x, at.y, at.z,
                    float(frames) * Time::PhysicsStep);
        lastTold[what] = frames;
    }
    static constexpr const char* Names[] = {"hidden", "aside", "small", "large", "whirls", "leaps"};

    const Object& car;
    Vector3 before{0, 0, 1}, lastWay;
    float lastTurn = 0;
    std::array<int, WhatCount> counts{}, lastTold{};
    int frames = 0, coneFrames = 0;
};

template <class Driver>
void Drive(const std::string& track, const char* logic) {
    UICamera::screenSize = {1280, 720};
    GameOnTrack game(track, {.logic = logic});
    MakePictureSolid(false);                                          // leaves let the car be seen
    if (BoostCamera::instance) BoostCamera::instance->shakeAngle = 0; // which is meant
    GameSession& session = game.Session();
    session.playerCar->Add<Driver>();
    for (int i = 0; i < 30 * 50 && !session.gameStarted; ++i) game.Run(Time::PhysicsStep);
    game.Run(2);
    Viewer viewer(*session.playerCar);
    std::printf("%-20s%-6s", track.c_str(), logic);
    if (!Benchmark::only.empty()) std::printf("\n");
    for (int step = 0; step < 180 * 50 && !session.isGameOver; ++step) {
        RelayGUIInput::instance->enableControls = false; // nobody else drives
        game.Run(Time::PhysicsStep);
        viewer.Watch(session.nextCone.Get());
    }
    viewer.Print();
}

} // namespace

static const Benchmark views("views of the car on all tracks", [] {
    std::printf("\n%-26s%9s%9s%9s%9s%9s%9s%9s\n", "", "hidden", "aside", "small", "large", "whirls", "leaps", "cone");
    return OnAllTracks([](const std::string& track) {
        Drive<Wanderer>(track, "free");
        Drive<ConeHunter>(track, "time");
    });
});
