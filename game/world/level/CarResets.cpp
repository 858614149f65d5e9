#include "game/world/level/CarResets.h"

#include "game/cars/physics/CarControl.h"
#include "game/core/Playing.h"
#include "game/world/level/SceneParameters.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "platform/render/Sky.h"

static const Register<Gravitron> registerGravitron;
static const Register<GravityPull> registerGravityPull;
static const Register<OuterAreaTrigger> registerOuterAreaTrigger;

/// Stops the car where it is and sets it on its wheels, as it was heading. A replay knows by itself when that was.
static void PutUpright(CarControl& car, float lift) {
    if (Playing::Now().IsReplay) return;
    const Vector3 place = car.object.Position();
    const Quaternion heading = Quaternion::Euler({0, AnglesOverGround(car.object).y, 0});
    car.PutDown({place + Gravity::UpAt(place) * lift, Gravity::UprightAt(place) * heading});
}

// ---- Gravitron ----

void Gravitron::OnStart() {
    if (SceneParameters::Instance().Interstellar) Gravity::drum = {object.Position(), object.Forward()};
}

void Gravitron::OnDestroy() { Gravity::drum.reset(); }

void Gravitron::OnLateFrame() {
    Sky* const sky = Object::FindFirst<Sky>();
    const Camera* const eye = Camera::Main();
    if (sky && eye) sky->daylight.sunDirection = Gravity::UpAt(eye->object.Position());
}

// ---- GravityPull ----

void GravityPull::OnStart() {
    if (CarControl* const car = object.Get<CarControl>()) car->wasMoved.Listen(*this, &GravityPull::GetAway);
}

/// Beyond a level's border there is no ground. No hill is so high that one drops as far from it.
bool GravityPull::HasFallenOut() const {
    constexpr float deep = 100, fast = 25; // metres, m/s
    const RigidBody* const body = object.Get<RigidBody>();
    if (way.empty() || !body) return false;
    const Vector3 up = Gravity::UpAt(way.back().position);
    return Dot(way.back().position - object.Position(), up) > deep && Dot(body->Velocity(), up) < -fast;
}

/// Some way before the border.
void GravityPull::GoBack() {
    object.SetWorldPose(way.front());
    way.resize(1);
    PutUpright(*object.Get<CarControl>(), 1);
}

void GravityPull::OnContactStay(const Contact& contact) {
    const Vector3 up = Gravity::UpAt(object.Position());
    isHeld |= std::ranges::any_of(contact.points, [&](const auto& point) { return Dot(point.normal, up) > 0.3f; });
}

/// Dunes are as steep as a car that lies on its side, but there the wheels are on the ground.
void GravityPull::OnPhysicsStep() {
    if (HasFallenOut()) return GoBack();
    CarControl* const car = object.Get<CarControl>();
    if (!car) return;
    const float upright = Dot(object.Up(), Gravity::UpAt(object.Position()));
    const bool hasLanded = std::exchange(isHeld, false); // in a jump it may still land on its wheels
    constexpr float leaning = 0.7f, lying = 0.5f;        // 45 and 60 degrees
    if (upright >= leaning) {
        leansFor = slidFor = 0;
        KeepWay(*car);
        return TurnAway(*car);
    }
    constexpr float slides = 1.2f, settles = 4; // seconds
    const bool lies = upright < lying && hasLanded && car->IsInAir(), rests = car->Speed() < 0.5f;
    leansFor += Time::PhysicsStep;
    if (lies) slidFor += Time::PhysicsStep;
    if (lies ? rests || slidFor > slides : rests && leansFor > settles) PutUpright(*car, 1);
}

/// Whoever spins his wheels with a brake on wants to stand, and so does who has long let go of the throttle.
void GravityPull::KeepWay(const CarControl& car) {
    constexpr float apart = 4, leap = 20, drives = 3, stands = 1, parks = 6; // metres; m/s; seconds
    constexpr std::size_t most = 8;
    const bool pushes = car.motorInput > 0.5f && car.brakeInput == 0 && car.handbrakeInput == 0;
    restsFor = pushes ? 0 : restsFor + Time::PhysicsStep;
    if (car.Speed() > drives || restsFor > parks) stuckFor = 0;
    else if (car.Speed() < stands && pushes) stuckFor += Time::PhysicsStep;
    const float gone = way.empty() ? apart : Distance(way.back().position, object.Position());
    if (gone > leap && car.grounded) way.clear(); // it was put elsewhere
    if (gone < apart || car.Speed() < drives || !car.grounded) return;
    if (way.size() == most) way.erase(way.begin());
    way.push_back(object.WorldPose());
}

/// As if the driver had backed up: it rolls back a little, and its nose swings to where he steers.
void GravityPull::TurnAway(CarControl& car) {
    constexpr float patience = 0.6f, lasts = 0.7f, back = 3, turn = 1.8f; // seconds; m/s; radians per second
    const bool steers = std::abs(car.steerInput) > 0.5f && car.gearInput > 0 && car.motorInput > 0.5f;
    if (steers && turnsAwayFor <= 0 && IsStuck(patience)) turnsAwayFor = lasts;
    if (turnsAwayFor <= 0) return;
    turnsAwayFor = steers ? turnsAwayFor - Time::PhysicsStep : 0;
    if (turnsAwayFor <= 0) stuckFor = 0; // or whoever taps at the arrow would roll back on and on
    if (!steers) return;
    RigidBody& body = *car.rigidbody();
    const Vector3 up = object.Up(), ahead = object.Forward();
    const Vector3 velocity = body.Velocity(), spin = body.AngularVelocity();
    body.SetVelocity(velocity - ahead * (Dot(velocity, ahead) + back));
    body.SetAngularVelocity(spin + up * (std::copysign(turn, car.steerInput) - Dot(spin, up)));
}

/// As he came he would drive into the same wall.
void GravityPull::FaceCone() {
    const Object* const cone = Playing::Now().StandingCone();
    if (!cone) return;
    const Vector3 place = object.Position();
    object.SetRotation(Quaternion::Look(cone->Position() - place, Gravity::UpAt(place)));
}

void GravityPull::ResetCarNew() {
    constexpr float enough = 6;     // metres away from what holds it
    constexpr float moment = 0.25f; // seconds: driving off takes less, noticing a crash more
    CarControl* const car = object.Get<CarControl>();
    if (!car) return;
    while (IsStuck(moment) && !way.empty()) {
        const Pose place = way.back();
        way.pop_back();
        if (Distance(place.position, object.Position()) < enough) continue;
        object.SetWorldPose(place);
        FaceCone();
        break;
    }
    PutUpright(*car, 1);
}

// ---- OuterAreaTrigger ----

void OuterAreaTrigger::OnContactEnter(const Contact& contact) {
    if (CarControl* const car = contact.otherObject.GetInParents<CarControl>()) PutUpright(*car, pushupDistance);
}
