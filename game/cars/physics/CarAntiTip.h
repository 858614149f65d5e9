#pragma once

#include "game/cars/physics/CarControl.h"

/// Keeps a high car from tipping over: the further it leans, the more its weight moves to the low side and down. Such a
/// car needs fixMaxAngularVel and fixAngularDrag 0, or CarControl undoes the limits to its spin.
class CarAntiRollBar2 : public Component {
public:
    Ref<Object> centerOffMass;                  // CarControl's marker
    float rollThreshold = 0, maxRoll = 0;       // degrees between which the weight moves
    float sideRange = 0, downRange = 0;         // metres at maxRoll
    float currentAngleX = 0, currentAngleZ = 0; // pitch and roll, -180 to 180

    /// Holds the car steady for half a second after it was put back on its wheels.
    void OnCarRespawned();

    static void Describe(Description<CarAntiRollBar2>& bar);
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

private:
    void Hold();
    Vector3 Shift() const;

    Ref<CarControl> car;
    Ref<RigidBody> body;
    Vector3 start; // the marker's own place
    float ownAngularDrag = 0;
    int heldFrames = 0; // counts down
};
