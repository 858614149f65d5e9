#include "tests/support/ConeDriver.h"

#include "game/cars/ai/OpponentDriver.h"
#include "game/core/Playing.h"
#include "platform/physics/Gravity.h"

static const Register<ConeDriver> registerConeDriver;

/// Degrees by which the car has to turn right to point there.
float ConeDriver::AngleTo(const Vector3& place) const { return Aside(object, place - object.Position()); }

/// The speed at which tyres hold, even on sand, on the bend that ends at a place so far away and so many degrees aside.
static float FastestRound(float aside, float distance) {
    constexpr float hold = 4.5f; // m/s²
    const float radius = distance / (2 * std::max(std::sin(aside * DegreesToRadians), 0.01f));
    return std::max(std::sqrt(hold * radius), 6.0f);
}

void ConeDriver::OnFrame() {
    const Playing& now = Playing::Now();
    CarControl& car = *object.Get<CarControl>();
    if (!now.gameStarted || now.isGameOver || !now.nextCone) return;
    const Vector3 cone = now.nextCone->Position();
    const float speed = car.Speed(), toCone = AngleTo(cone);
    const float distance = Distance(cone, object.Position());
    isLeaving = isLeaving ? distance < 20 : distance < 12 && std::abs(toCone) > 50; // too near to turn to it
    const float wanted = isLeaving ? 0 : toCone;
    const float angle = std::abs(wanted) < 60 && distance > 12 ? AngleAround(object, wanted, 6 + speed) : wanted;

    stuckFor = speed < 1 && backingFor <= 0 ? stuckFor + Time::Delta() : 0;
    if (stuckFor > 1) backingFor = 1.2f;
    triedFor = cone == lastCone ? triedFor + Time::Delta() : 0;
    lastCone = cone;
    if (triedFor > 12 && std::abs(toCone) > 45) triedFor = 0, backingFor = 2.5f;
    backingFor -= Time::Delta();
    const bool backs = backingFor > 0;
    car.gearInput = backs ? -1 : 1;
    car.steerInput = std::clamp(angle / 35, -1.0f, 1.0f) * (backs ? -1.0f : 1.0f);
    // A turn on the handbrake ends only when the car points there, or has come to rest.
    const float aside = std::abs(angle);
    isTurning = !backs && (isTurning ? aside > 25 && speed > 4 : aside > 70 && speed > 7);
    const float fitting = aside > 60 ? 6 : std::min(12 + distance * 0.4f, FastestRound(aside, distance)); // m/s
    car.handbrakeInput = isTurning ? 1 : 0;
    car.motorInput = !isTurning && (backs || speed < fitting) ? 1 : 0;
    car.brakeInput = !isTurning && !backs && speed > fitting + 2 ? 1 : 0;
}
