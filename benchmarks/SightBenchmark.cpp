#include "benchmarks/Tracks.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/LookAtCameras.h"
#include "game/session/GameSession.h"
#include "game/world/cones/ConeLocator.h"
#include "platform/base/Random.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/Physics.h"
#include "platform/render/Camera.h"
#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"

#include <cstdio>

// How well one sees his car where walls are near, as after a crash: the car is put down in 150 places of every track,
// in three views, with something to look at on one side. Prints the share of pictures in which something hides it, in
// which it is near an edge, too small or too large, or which look down at the ground; at once, and a second later.
//
//     benchmark sight           all tracks
//     benchmark sight StarDrum  only there, and where it was bad

namespace {

constexpr const char* faults[] = {"hidden", "aside", "small", "large", "down"};
using Faults = std::array<bool, std::size(faults)>;

Faults Judge(const Object& car) {
    const Camera& eye = *Camera::Main();
    const Vector3 place = eye.object.Position(), middle = car.ToWorld({0, 0.7f, 0}), way = middle - place;
    const CastOptions picture{.layers = MaskOf(pictureLayer), .triggers = Triggers::Hit};
    const Vector3 point = eye.ToScreen(middle);
    const Vector2 share(point.x / UICamera::screenSize.x, point.y / UICamera::screenSize.y);
    const float shown = 2 * way.Length() * std::tan(eye.fieldOfView / 2 * DegreesToRadians); // metres, top to bottom
    const float down = std::asin(-Dot(eye.object.Forward(), Gravity::UpAt(place))) * RadiansToDegrees;
    const bool isHidden = Physics::Raycast(place, way, way.Length() - 0.5f, picture).has_value();
    const bool isAside = point.z < 0 || std::abs(share.x - 0.5f) > 0.35f || share.y < 0.05f || share.y > 0.8f;
    const bool isSmall = shown > 18, isLarge = shown < 3.7f;
    const bool looksDown = down > 35;
    return {isHidden, isAside, isSmall, isLarge, looksDown};
}

/// Near the first wall in some direction from where a cone may stand.
Pose BesideWall() {
    constexpr float halfCar = 2.6f; // metres
    const ConeLocator::Place cone = ConeLocator::NextCone();
    const Quaternion upright = Gravity::UprightAt(cone.point);
    const Vector3 way = upright * Quaternion::Euler({0, Random::Between(0, 360), 0}) * Vector3::Forward;
    const Vector3 middle = cone.point + cone.up * 0.8f;
    const auto wall = Physics::SphereCast(middle, halfCar, way, 60, {.layers = MaskOf("wall", "Buildings")});
    const Vector3 place = middle + way * (wall ? wall->distance : 0);
    const auto ground = Physics::Raycast(place + cone.up * 2, -Gravity::UpAt(place), 20); // which may have risen
    return {ground ? ground->point : cone.point, upright * Quaternion::Euler({0, Random::Between(0, 360), 0})};
}

void LookAbout(const std::string& track) {
    UICamera::screenSize = {1280, 720};
    GameOnTrack game(track, {.logic = "free"});
    const GameSession& session = game.Session();
    while (!session.gameStarted) game.Run(Time::PhysicsStep);
    MakePictureSolid(false); // leaves let the car be seen
    const Object& car = *session.playerCar;
    Object& goal = Object::Create("goal");
    for (const int view : {CameraControl::Chase, CameraControl::Cone, CameraControl::Fixed}) {
        session.cameraControl->m_scrSmoothLookAtFromPos->SetTarget(&goal);
        session.cameraControl->SwitchTo(view);
        std::array<std::array<int, std::size(faults)>, 2> counts{};
        constexpr int places = 150;
        for (int i = 0; i < places; ++i) {
            const Pose place = BesideWall();
            goal.SetPosition(place.position + place.rotation * Vector3(15, 1, 15));
            session.rigidPlayer->Teleport(place.position + Gravity::UpAt(place.position) * 0.1f, place.rotation);
            for (const int later : {0, 1}) {
                game.Run(later ? 1 : 2 * Time::PhysicsStep);
                const Faults found = Judge(car);
                for (std::size_t what = 0; what < found.size(); ++what) {
                    counts[later][what] += found[what];
                    if (!found[what] || Benchmark::only.empty()) continue;
                    const Vector3 at = place.position;
                    std::printf("    view %d %s at %.0f %.0f %.0f\n", view, faults[what], at.x, at.y, at.z);
                }
            }
        }
        std::printf("%-20sview %d", track.c_str(), view);
        for (const auto& shares : counts) {
            for (const int count : shares) std::printf("%7.1f%%", 100.0 * count / places);
            std::printf("   ");
        }
        std::printf("\n");
        std::fflush(stdout);
    }
}

} // namespace

static const Benchmark sight("sight of the car beside walls", [] {
    std::printf("\n%-26s", "");
    for (int time = 0; time < 2; ++time, std::printf("   "))
        for (const char* what : faults) std::printf("%8s", what);
    std::printf("\n");
    return OnAllTracks(LookAbout);
});
