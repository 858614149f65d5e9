#include "game/session/detectors/DetectDonut.h"

#include "game/core/Playing.h"
#include "game/session/Tricks.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/RigidBody.h"

static const Register<DetectDonut> registerDetectDonut;

void DetectDonut::Describe(Description<DetectDonut>& detector) { detector.Fields<&DetectDonut::totalRotation>(); }

void DetectDonut::OnStart() {
    car = object.Get<CarControl>();
    Playing::begins.Listen(*this, &DetectDonut::BeginAnew);
}

/// A car that rolls over turns, too, but about another axis.
bool DetectDonut::Spins() const {
    constexpr float slowest = 1;        // radians per second
    constexpr float uprightness = 0.5f; // cosine between the axis of the spin and the car's own
    const Vector3 spin = car->rigidbody()->AngularVelocity();
    const float speed = spin.Length();
    return speed >= slowest && std::abs(Dot(spin, object.Up())) >= uprightness * speed;
}

void DetectDonut::OnPhysicsStep() {
    if (!car || !car->rigidbody()) return;
    const bool wasRotating = std::exchange(rotating, Spins());
    const Vector3 forward = Gravity::UprightAt(object.Position()).Inverse() * object.Forward();
    const Vector3 before = std::exchange(lastPoint, Horizontal(forward));
    if (!rotating || !wasRotating) {
        tempRotation = angle = 0;
        return;
    }
    const float side = before.z * lastPoint.x - before.x * lastPoint.z;
    angle = std::copysign(AngleBetween(before, lastPoint), side);
    tempRotation += angle;
    if (std::abs(tempRotation) < 360) return;
    tempRotation -= std::copysign(360.0f, tempRotation); // the rest belongs to the next one
    ++totalRotation;
    if (Tricks::instance) Tricks::instance->didDonut();
}
