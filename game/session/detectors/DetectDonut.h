#pragma once

#include "game/cars/physics/CarControl.h"

/// Counts how often a car spins round its own vertical axis. Each full turn is a donut, of which the session hears.
/// Turning back takes away what was turned; a spin that pauses begins anew.
class DetectDonut : public Component {
public:
    int totalRotation = 0;  // donuts since the session began
    bool rotating = false;  // it spins
    float tempRotation = 0; // turned since the latest donut, degrees; positive to the right, as is `angle`
    float angle = 0;        // by which the heading changed in the latest step while it spins

    static void Describe(Description<DetectDonut>& detector);
    void OnStart() override;
    void OnPhysicsStep() override;

private:
    bool Spins() const;
    void BeginAnew() { totalRotation = 0; }

    Ref<CarControl> car;
    Vector3 lastPoint; // the heading in the step before, level
};
