#pragma once

#include "platform/scene/Only.h"

/// The camera that goes round the car in the garage.
class CameraRotate : public Component {
public:
    static inline Only<CameraRotate> instance;

    Ref<Object> cameraObject;
    float DisableRotating = 0; // seconds for which it doesn't turn; screens that open set 1000
    bool inputEnabled = true;

    /// For what the player drags in front of it.
    static void HoldStill(float seconds) {
        if (instance) instance->DisableRotating = std::max(instance->DisableRotating, seconds);
    }

    void ShowArrow() {}
    void DisableGUI() {}
};
