#include "tests/support/ConeHunter.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/session/GameSession.h"

static const Register<ConeHunter> registerConeHunter;

Beginner::Keys ConeHunter::Decide(float angle, float distance, float speed) {
    const float now = float(Time::Now()), aside = std::abs(angle);
    const int towards = angle > 0 ? 1 : -1;
    stuckFor = speed < 1 && now > backsUntil ? stuckFor + 0.2f : 0;
    if (stuckFor > 1.2f) backsUntil = now + 1.5f;
    if (now < backsUntil) return {.steer = -towards, .gas = true, .back = true};
    const bool isBehind = aside > 60;
    return {.steer = aside > 8 ? towards : 0,
            .gas = speed<(isBehind     ? 9
                          : aside > 25 ? 13
                                       : 26),
                         .brake = speed>(isBehind || (aside > 25 && distance < 25) ? 14 : 30),
            .handbrake = isBehind && speed > 6};
}

void ConeHunter::OnFrame() {
    const GameSession* const session = GameSession::instance.Get();
    const CarControl* const car = object.Get<CarControl>();
    if (!session || !car || !session->isWayFree || session->isGameOver || !session->nextCone) return;
    if (RelayGUIInput* const keys = session->object.Get<RelayGUIInput>()) keys->enableControls = false;
    const Vector3 way = session->nextCone->Position() - object.Position();
    seen.emplace_back(DeltaAngle(Heading(object.Forward()), Heading(way)), way.Length());
    while (float(seen.size()) * Time::Delta() > 0.2f) seen.pop_front();
    if (Time::Now() < nextChange) return;
    nextChange = Time::Now() + 0.2;
    const auto& [angle, distance] = seen.front();
    object.GetOrAdd<Beginner>().Hold(Decide(angle, distance, car->Speed()));
}
