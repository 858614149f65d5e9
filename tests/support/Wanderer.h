#pragma once

#include "tests/support/Beginner.h"

/// A beginner who explores a level: drives to where the way looks free, slides whenever there is room, and backs up
/// when something holds the car.
class Wanderer : public Beginner {
public:
    void OnFrame() override;

private:
    static constexpr float FarthestSeen = 60; // metres

    float FreeWay(float turn) const;
    int FreerSide() const;
    void Choose();

    double nextChoice = 0, nextDrift = 8;
    Vector3 freeAt;    // the latest place that the car got away from
    float heldFor = 0; // seconds
    bool isBacking = false;
};
