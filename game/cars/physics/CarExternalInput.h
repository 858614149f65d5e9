#pragma once

#include "game/cars/physics/CarControl.h"

/// Base of everything that drives a car instead of the player. CarSettings switches it on and off.
class CarExternalInput : public Component {
public:
    static constexpr int callOrder = -10; // the inputs must be there when CarControl reads them

    void OnCreate() override { m_CarControl = object.Get<CarControl>(); }

protected:
    Ref<CarControl> m_CarControl;
};

/// Drives about at random: the best way to find out what a level or a car can't stand.
class CarExternalInputRandom : public CarExternalInput {
public:
    // Seconds between two decisions, each up to `Margin` longer or shorter
    float steerInterval = 2, steerIntervalMargin = 1;
    float throttleInterval = 5, throttleIntervalMargin = 2;
    float steerSpeed = 4, throttleSpeed = 3; // change each second
    float steerStraightRandom = 0.4f;        // chance
    float throttleForwardRandom = 0.8f;      // chance

    static void Describe(Description<CarExternalInputRandom>& driver);
    void OnFrame() override;
    void OnContactEnter(const Contact& contact) override;

private:
    void DecideSteering();
    void DecideThrottle();

    float steer = 0, throttle = 0, brake = 0; // wanted
    int gear = 1;
    double nextSteering = 0, nextThrottle = 0;
};
