#include "game/world/level/CarResets.h"

#include "game/cars/physics/CarControl.h"
#include "game/world/level/SceneParameters.h"
#include "platform/physics/Physics.h"
#include "platform/physics/RigidBody.h"

static const Register<Gravitron> registerGravitron;
static const Register<GravityPull> registerGravityPull;
static const Register<OuterAreaTrigger> registerOuterAreaTrigger;

/// Stops the car where it is and sets it on its wheels, as it was heading.
static void PutUpright(CarControl& car, const Vector3& lift, float roll = 0) {
    const float heading = car.object.Rotation().ToEuler().y;
    car.PutDown({car.object.Position() + lift, Quaternion::Euler({0, heading, roll})});
}

// ---- GravityPull ----

void GravityPull::Describe(Description<GravityPull>& pull) {
    pull.Fields<&GravityPull::gravity>();
    pull.Messages<&GravityPull::ResetCarNew>();
}

void GravityPull::OnStart() {
    gravitron = Object::FindFirst<Gravitron>();
    isInRing = SceneParameters::Instance().Interstellar;
    if (RigidBody* const body = isInRing ? object.Get<RigidBody>() : nullptr) body->useGravity = false;
}

bool GravityPull::FallsUp() const { return gravitron && object.Position().y >= gravitron->object.Position().y; }

void GravityPull::OnPhysicsStep() {
    const Vector3 up = FallsUp() ? -Vector3::Up : Vector3::Up;
    if (RigidBody* const body = isInRing ? object.Get<RigidBody>() : nullptr)
        body->AddForce(-up * gravity * body->mass);

    const float upright = Dot(object.Up(), up);
    const bool lies = upright < 0.5f, leans = upright < 0.7f; // more than 60 and 45 degrees
    leansFor = leans ? leansFor + Time::PhysicsStep : 0;
    CarControl* const car = object.Get<CarControl>();
    if (!car) return;
    if (!leans) return KeepWay(*car);
    const bool rests = car->Speed() < 0.5f;
    const bool isLong = leansFor > 4; // on a slope it may slide on its roof for long
    if (lies ? rests || isLong : rests && isLong) SetOnWheels(*car);
}

/// Whoever spins his wheels with a brake on wants to stand.
void GravityPull::KeepWay(const CarControl& car) {
    constexpr float apart = 4, leap = 20, drives = 3, stands = 1; // metres; m/s
    constexpr std::size_t most = 8;
    const bool pushes = car.motorInput > 0.5f && car.brakeInput == 0 && car.handbrakeInput == 0;
    if (car.Speed() > drives) stuckFor = 0;
    else if (car.Speed() < stands && pushes) stuckFor += Time::PhysicsStep;
    const float gone = way.empty() ? apart : Distance(way.back().position, object.Position());
    if (gone > leap) way.clear(); // it was put elsewhere
    if (gone < apart || car.Speed() < drives || !car.grounded) return;
    if (way.size() == most) way.erase(way.begin());
    way.push_back(object.WorldPose());
}

void GravityPull::ResetCarNew() {
    constexpr float enough = 6; // metres away from what holds it
    CarControl* const car = object.Get<CarControl>();
    if (!car) return;
    while (IsStuck(1) && !way.empty()) {
        const Pose place = way.back();
        way.pop_back();
        if (Distance(place.position, object.Position()) < enough) continue;
        stuckFor = 0;
        object.SetWorldPose(place);
        break;
    }
    SetOnWheels(*car);
}

void GravityPull::SetOnWheels(CarControl& car) const {
    if (FallsUp()) PutUpright(car, -Vector3::Up, 180);
    else PutUpright(car, Vector3::Up);
}

// ---- OuterAreaTrigger ----

void OuterAreaTrigger::OnContactEnter(const Contact& contact) {
    if (CarControl* const car = contact.otherObject.GetInParents<CarControl>())
        PutUpright(*car, Vector3::Up * pushupDistance);
}
