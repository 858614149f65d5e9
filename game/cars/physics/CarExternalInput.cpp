#include "game/cars/physics/CarExternalInput.h"

#include "platform/base/Random.h"

static const Register<CarExternalInputRandom> registerCarExternalInputRandom;

void CarExternalInputRandom::Describe(Description<CarExternalInputRandom>& driver) {
    using D = CarExternalInputRandom;
    driver.Fields<&D::steerInterval, &D::steerIntervalMargin, &D::throttleInterval, &D::throttleIntervalMargin,
                  &D::steerSpeed, &D::throttleSpeed, &D::steerStraightRandom, &D::throttleForwardRandom>();
}

void CarExternalInputRandom::OnFrame() {
    if (!m_CarControl) return;
    if (Time::Now() >= nextSteering) DecideSteering();
    if (Time::Now() >= nextThrottle) DecideThrottle();
    CarControl& car = *m_CarControl;
    car.steerInput = MoveTowards(car.steerInput, steer, steerSpeed * Time::Delta());
    car.motorInput = MoveTowards(car.motorInput, throttle, throttleSpeed * Time::Delta());
    car.brakeInput = brake;
    car.handbrakeInput = 0;
    car.gearInput = gear;
}

void CarExternalInputRandom::DecideSteering() {
    steer = Random::Chance(steerStraightRandom) ? 0 : Random::Between(-1, 1);
    nextSteering = Time::Now() + steerInterval + Random::Between(-steerIntervalMargin, steerIntervalMargin);
}

void CarExternalInputRandom::DecideThrottle() {
    const float speed = m_CarControl->Speed();
    const bool isStuck = speed < 0.1f && brake < 0.001f && gear >= 0;
    const float forward = isStuck ? throttleForwardRandom * 0.4f : throttleForwardRandom;
    const bool goesForward = Random::Chance(forward);
    if (goesForward || speed < 0.5f) {
        gear = goesForward ? 1 : -1;
        throttle = Random::Between(0, 1);
        brake = 0;
    } else {
        throttle = 0;
        brake = Random::Between(0, 1);
    }
    nextThrottle = Time::Now() + throttleInterval + Random::Between(-throttleIntervalMargin, throttleIntervalMargin);
}

void CarExternalInputRandom::OnContactEnter(const Contact& contact) {
    if (!IsEnabled()) return;
    const float ahead = std::abs(Dot(object.Forward(), contact.points[0].normal));
    if (ahead > 0.8f) nextThrottle -= throttleInterval / 2;
    if (ahead < 0.4f) nextSteering -= steerInterval / 2;
}
