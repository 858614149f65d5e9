#pragma once

#include "platform/ui/UIControls.h"

/// The plain touch stick: a picture that the finger drags about, as far as half its size; or a pad that feels how far
/// the finger went from where it came down. Its message carries the position.
class JoystickCS final : public UIControl {
public:
    Ref<UITexture> gui; // the picture
    bool touchPad = false;
    Vector2 deadZone;       // the part of each axis that counts as its middle
    bool normalize = false; // the rest of the way then leads from 0 to 1 again

    Vector2 position; // -1 to 1 on each axis
    int tapCount = 0; // touches that followed each other quickly

    bool IsFingerDown() const { return isFingerDown; }
    void ResetJoystick();

    void OnPress(bool down);
    void OnDrag(Vector2) { Follow(); }

    static void Describe(Description<JoystickCS>& stick);
    void OnStart() override { ResetJoystick(); }
    void OnDisable() override { // lets go, whatever the finger does
        if (isFingerDown) OnPress(false);
    }

private:
    void Follow();
    void Show(const Vector2& place);

    Vector2 fingerDownPos;
    double lastTouch = -1e9; // real time
    bool isFingerDown = false;
};
