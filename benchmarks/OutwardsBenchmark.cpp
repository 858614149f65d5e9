#include "benchmarks/Tracks.h"
#include "game/cars/ai/OpponentDriver.h"
#include "game/cars/physics/CarExternalInput.h"
#include "game/session/GameManager.h"
#include "platform/base/Random.h"
#include "platform/physics/RigidBody.h"
#include "platform/physics/SolidModel.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"

#include <cstdio>

// Drives outwards from each track's start in 36 directions, a minute each and round whatever stands in the way. Prints
// how far the cars came, and where one ran into something that a player doesn't see.
//
//     benchmark outwards               all tracks
//     benchmark outwards SkiVarnoRizid only there

namespace {

constexpr int directions = 36, seconds = 60;
constexpr int pause = 2; // seconds until the next car starts

/// Keeps to one direction as well as it can, and looks at all that it touches.
class OutwardDriver : public CarExternalInput {
public:
    float heading = 0; // degrees
    std::vector<Vector3> unseen;

    static void Describe(Description<OutwardDriver>&) {}

    void OnFrame() override {
        CarControl& car = *m_CarControl;
        stuckFor = car.Speed() < 1 && backingFor <= 0 ? stuckFor + Time::Delta() : 0;
        if (stuckFor > 1) backingFor = 2, evades = -evades;
        backingFor -= Time::Delta();
        const bool backs = backingFor > 0;
        const float wanted = DeltaAngle(Heading(object.Forward()), heading);
        const float angle = backs ? evades * 60 : AngleAround(object, wanted, 15);
        car.gearInput = backs ? -1 : 1;
        car.steerInput = std::clamp(angle / 30, -1.0f, 1.0f);
        car.motorInput = backs || car.Speed() < (std::abs(angle) > 30 ? 8 : 20) ? 1 : 0;
    }

    void OnContactEnter(const Contact& contact) override {
        const LayerMask walls = MaskOf("wall", "Buildings", "Ignore Collision Sparks");
        if (contact.other.Body() || !walls.Has(contact.other.object.layer)) return;
        const Vector3 touched = contact.points[0].position;
        const Vector3 below{touched.x, std::min(touched.y, object.Position().y + 0.3f), touched.z}; // a bank it runs up
        if (!Sees(touched) && !Sees(below)) unseen.push_back(touched);
    }

private:
    /// Whether anything is drawn there, or so near that nobody wonders.
    bool Sees(const Vector3& place) const {
        constexpr float tolerance = 0.7f; // metres
        const Vector3 middle = object.ToWorld({0, 0.8f, 0}), way = place - middle;
        return Physics::SphereCast(middle, tolerance, way, way.Length() + tolerance,
                                   {.layers = MaskOf(pictureLayer), .triggers = Triggers::Hit})
            .has_value();
    }

    float stuckFor = 0, backingFor = 0; // seconds
    float evades = 1;                   // to which side it backs
};
const Register<OutwardDriver> registerOutwardDriver;

void DriveOutwards(const std::string& track) {
    GameLoop loop;
    GameManager::SetGameLogicType(""); // no session, only a car
    Random::Seed(1);
    Scene::Load(track);
    loop.RunFrame(Time::PhysicsStep);
    MakePictureSolid();
    const Vector3 start = Object::Find("carSpawnPoint")->Position();
    std::vector<float> distances(directions);
    std::vector<Vector3> unseen;
    std::vector<OutwardDriver*> drivers;
    for (int step = 0; step < (directions * pause + seconds) * 50; ++step) {
        if (const int next = int(drivers.size()); next < directions && step >= next * pause * 50) {
            const float heading = 360.0f * float(next) / directions;
            Object& car = *Object::Spawn("StreetComet", {start, Quaternion::Euler({0, heading, 0})});
            drivers.push_back(&car.Add<OutwardDriver>());
            drivers.back()->heading = heading;
        }
        loop.RunFrame(Time::PhysicsStep);
        for (std::size_t i = 0; i < drivers.size(); ++i)
            distances[i] = std::max(distances[i], Distance(drivers[i]->object.Position(), start));
    }
    for (const OutwardDriver* const driver : drivers)
        for (const Vector3& place : driver->unseen)
            if (std::ranges::none_of(unseen, [&](const Vector3& known) { return Distance(known, place) < 5; }))
                unseen.push_back(place);
    std::ranges::sort(distances);
    std::printf("%-20s%8.0f%8.0f%8.0f%8zu\n", track.c_str(), distances.front(), distances[directions / 2],
                distances.back(), unseen.size());
    for (const Vector3& place : unseen)
        std::printf("    something unseen at %.0f %.0f %.0f\n", place.x, place.y, place.z);
    std::fflush(stdout);
}

} // namespace

static const Benchmark outwards("outwards from all starts", [] {
    std::printf("\n%-20s%8s%8s%8s%8s\n", "metres", "least", "half", "most", "unseen");
    return OnAllTracks(DriveOutwards);
});
