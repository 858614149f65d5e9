#pragma once

#include "game/cars/physics/CarControl.h"

/// A car's tank. It is full whenever a game begins, and again after Return, so that nobody stays on the road.
class CarFuel : public Component {
public:
    float maxLiter = 60;
    float spendRate = 0.1f; // litres a kilometre
    Ref<Object> gauge;      // as wide as the tank is full

    float currentLiter = 0;
    float distantPassed = 0; // kilometres since it was filled

    void ResetCarNew(); // fills it

    static constexpr int callOrder = 1; // after who drives
    static void Describe(Description<CarFuel>& fuel);
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<CarControl> car;
};
