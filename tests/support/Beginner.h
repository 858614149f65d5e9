#pragma once

#include "game/cars/physics/CarExternalInput.h"

#include <deque>

/// Drives like somebody who plays for the first time. The keys are down or up, the car is seen as it was a fifth of a
/// second ago, and a finger moves at most five times a second.
class Beginner : public CarExternalInput {
public:
    struct Keys {
        int steer = 0; // -1 left, 1 right
        bool gas = false, brake = false, handbrake = false;
        bool back = false; // in reverse gear
    };

    float foresight = 0.25f; // seconds from what is seen to what the driver reckons with

    /// Holds these keys until told otherwise.
    void Hold(const Keys& keys);

    /// Slides through a bend to the left (-1) or right (1) and tries to keep the car at this angle, in degrees.
    void Drift(int side, float angle = 35);

    /// Lets go of the throttle and steers to where the car goes, until it runs straight.
    void Straighten();

    void OnFrame() override;

private:
    void Look();
    void Decide();
    void MoveKeys(float seconds);

    enum class Task { Hold, Drift, Straighten } task = Task::Hold;
    int side = 1;
    float wantedAngle = 0;
    Keys keys;
    double nextChange = 0;
    std::deque<float> seen; // slip angles, the oldest first
    float steer = 0, gas = 0;
};
