#pragma once

#include "platform/scene/Object.h"

/// Looks round a level in which nobody drives. W, A, S, D, Page Up and Page Down fly, the mouse turns while its right
/// button is down, the wheel sets the speed.
class FreeCamera : public Component {
public:
    float speed = 20; // m/s
    float degreesPerPixel = 0.2f;

    static void Describe(Description<FreeCamera>& camera);
    void OnLateFrame() override;

private:
    bool isFlying = false;
    float heading = 0, pitch = 0; // degrees
};
