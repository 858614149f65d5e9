#include "tests/support/ConeHunter.h"

#include "game/cars/ai/OpponentDriver.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/core/Playing.h"
#include "platform/physics/Gravity.h"

static const Register<ConeHunter> registerConeHunter;

constexpr float endurance = 7, detour = 2.5f; // seconds

Beginner::Keys ConeHunter::Decide(float angle, float distance, float speed) {
    const float now = float(Time::Now()), aside = std::abs(angle);
    const int towards = angle > 0 ? 1 : -1;
    stuckFor = speed < 1 && now > backsUntil ? stuckFor + 0.2f : 0;
    if (stuckFor > 1.2f) backsUntil = now + 1.5f;
    if (now < backsUntil) return {.steer = -towards, .gas = true, .back = true};
    if (now > patience + detour) patience = now + endurance;
    if (now > patience && aside > 45) return {.steer = -towards, .gas = true, .back = true};
    const bool isBehind = aside > 60, isBeside = aside > 25;
    const float fitting = isBehind ? 9 : !isBeside ? 26 : distance < 30 ? 9 : 13; // m/s
    const float tooFast = isBehind || (isBeside && distance < 25) ? 14 : 30;
    return {.steer = aside > 8 ? towards : 0,
            .gas = fitting > speed,
            .brake = speed > tooFast,
            .handbrake = isBehind && speed > 6};
}

void ConeHunter::OnFrame() {
    const Playing& now = Playing::Now();
    const CarControl* const car = object.Get<CarControl>();
    if (!car || !now.isWayFree || now.isGameOver || !now.nextCone) return;
    if (RelayGUIInput::instance) RelayGUIInput::instance->enableControls = false;
    if (cone != now.nextCone->Position()) patience = float(Time::Now()) + endurance;
    cone = now.nextCone->Position();
    const Vector3 way = cone - object.Position();
    const float distance = way.Length(), aside = Aside(object, way);
    const bool isNear = distance < 10 || std::abs(aside) > 60;
    seen.emplace_back(isNear ? aside : AngleAround(object, aside, std::min(distance, 25.0f)), distance);
    while (float(seen.size()) * Time::Delta() > 0.2f) seen.pop_front();
    if (Time::Now() < nextChange) return;
    nextChange = Time::Now() + 0.2;
    object.GetOrAdd<Beginner>().Hold(Decide(seen.front().first, seen.front().second, car->Speed()));
}
