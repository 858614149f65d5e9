#pragma once

#include "game/cars/physics/CarControl.h"

/// Drives the player's car from cone to cone like somebody with some practice: fast where it is straight, with the
/// handbrake where the next cone lies behind him, and back out where he got stuck.
class ConeDriver : public Component {
public:
    static constexpr int callOrder = -1; // after the keys, which were there before, and before the car
    void OnFrame() override;

private:
    float AngleTo(const Vector3& place) const;

    bool isTurning = false;             // on the handbrake
    bool isLeaving = false;             // to come back from farther away
    float stuckFor = 0, backingFor = 0; // seconds
    Vector3 lastCone;
    float triedFor = 0; // seconds, until he backs out and comes from elsewhere
};
