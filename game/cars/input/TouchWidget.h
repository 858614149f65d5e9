#pragma once

#include "platform/ui/UIControls.h"

/// Something to drive with under a finger. It shows clearly while it is touched and fades afterwards; its message is
/// sent by a double tap.
class TouchWidget : public UIControl {
public:
    Ref<Object> base;          // all that is seen of it; fades by its UIPanel
    Ref<Object> moving;        // the knob or wheel, on the base
    bool centerOnPress = true; // the base jumps under the finger
    float fadeOutAlpha = 0.6f;
    float fadeOutDelay = 1; // seconds

    Vector2 position; // what the player does with it, -1 to 1; 0 when it isn't touched

    void OnPress(bool down);
    void OnDrag(Vector2);
    void OnEnable() override { Fade(); }
    void OnFrame() override;
    void OnDisable() override { LetGo(); }

    static void Describe(Description<TouchWidget>& widget);

protected:
    /// The finger is there, as seen from the base.
    virtual void Follow(const Vector2& finger, bool isNew) = 0;
    virtual void ShowPosition() = 0;

private:
    void Fade();
    void LetGo();

    std::optional<Vector3> corner; // where the base was before it jumped; none while nobody holds it
    double lastTap = -1e9;         // real time
};

/// A stick that tilts as far as the finger goes.
class UIJoystick final : public TouchWidget {
public:
    float radius = 60; // of the knob's way, in screen units

    static void Describe(Description<UIJoystick>& stick);

protected:
    void Follow(const Vector2& finger, bool isNew) override;
    void ShowPosition() override;
};

/// A steering wheel. It jumps to where it is touched and then turns with the finger, half a turn to each side.
class UISteering final : public TouchWidget {
public:
    static void Describe(Description<UISteering>& wheel);

protected:
    void Follow(const Vector2& finger, bool isNew) override;
    void ShowPosition() override;

private:
    float angle = 0, fingerAngle = 0, shownAngle = 0; // degrees, clockwise from the top
};

/// A pedal or another key to drive with. Its message carries whether it is held.
class UIPedal final : public UIControl {
public:
    Ref<UITexture> pad, icon;

    void OnPress(bool down);
    void OnDrag(Vector2) { OnPress(true); } // also by a finger that has stayed there through a pause
    void OnDisable() override;              // lets go, whatever the finger does

    static void Describe(Description<UIPedal>& pedal);

private:
    void Show(bool down);

    bool isHeld = false;
};
