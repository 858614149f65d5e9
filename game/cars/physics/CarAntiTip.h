#pragma once

#include "game/cars/physics/CarControl.h"

/// Keeps a high car from tipping over: the further it leans, the more its weight moves down and to the side that rises,
/// and it spins slowly meanwhile.
class CarAntiRollBar2 : public Component {
public:
    Ref<Object> centerOffMass;                  // CarControl's marker
    float rollThreshold = 0, maxRoll = 0;       // degrees between which the weight moves
    float sideRange = 0, downRange = 0;         // metres at maxRoll
    float currentAngleX = 0, currentAngleZ = 0; // pitch and roll, -180 to 180

    void OnCarRespawned();

    static void Describe(Description<CarAntiRollBar2>& bar);
    void OnStart() override;
    void OnFrame() override;

private:
    bool Leans() const;
    void Calm(CarTuning& tuning);
    void MoveWeight(const Vector3& shift);
    Vector3 Shift() const;

    Ref<CarControl> car;
    Vector3 start, shifted; // the marker's own place; how far it is from there
    double steadyUntil = 0;
};
