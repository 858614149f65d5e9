#pragma once

#include "game/cars/physics/CarControl.h"

/// Times a car's jumps. One ends when a wheel touches the ground or the body anything. It doesn't count when somebody puts
/// the car back on the ground, as after a fall out of the level.
class Airborne : public Component {
public:
    float timeOffset = 1; // seconds of each jump that don't count

    bool isAirborne = false;
    float currentAirTime = 0; // seconds of the jump so far, as far as they count
    float totalAirtime = 0;   // of all that have ended

    static void Describe(Description<Airborne>& airborne);
    void OnStart() override;
    void OnFrame() override;
    void OnContactEnter(const Contact&) override;

private:
    void Land();
    void Forget() { currentAirTime = elapsed = 0; }
    void BeginAnew();

    Ref<CarControl> car;
    float elapsed = 0;
    bool hasCrashed = false; // since it left the ground
};
