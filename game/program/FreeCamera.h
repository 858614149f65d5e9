#pragma once

#include "game/cars/physics/CarControl.h"

/// Looks round a level that has no camera of its own. It rides behind the player's car until it is moved: W, A, S, D, Q
/// and E fly, the mouse turns while its right button is down, the wheel sets the speed.
class FreeCamera : public Component {
public:
    float speed = 20; // m/s
    float degreesPerPixel = 0.2f;

    static void Describe(Description<FreeCamera>& camera);
    void OnLateFrame() override;

private:
    void RideBehind(const Object& car);
    void Fly();

    bool isFlying = false;
    float heading = 0, pitch = 0; // degrees
};
