#include "game/world/objects/CarResets.h"

#include "game/cars/physics/CarControl.h"

static const Register<GravityPull> registerGravityPull;

void GravityPull::OnPhysicsStep() {
    const bool leans = object.Up().y < 0.5f; // more than 60 degrees
    leansFor = leans ? leansFor + Time::PhysicsStep : 0;
    const CarControl* const car = leans ? object.Get<CarControl>() : nullptr;
    if (car && (car->Speed() < 0.5f || leansFor > 4)) ResetCarNew(); // on a slope it may slide on its roof for long
}

void GravityPull::ResetCarNew() {
    CarControl* const car = object.Get<CarControl>();
    if (!car) return;
    const float heading = object.Rotation().ToEuler().y;
    car->PutDown({object.Position() + Vector3::Up, Quaternion::Euler({0, heading, 0})});
}
