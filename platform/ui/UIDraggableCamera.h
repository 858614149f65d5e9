#pragma once

#include "platform/ui/UIWidget.h"

/// Lets the player scroll what the UICamera on the same object shows: by dragging, flicking, the wheel, and by moving
/// the focus. It springs back where the content ends.
class UIDraggableCamera : public UITouch {
public:
    Vector2 scale{0, 1};       // how far it follows the finger along x and y
    Ref<Object> rootForBounds; // the content; what the camera shows when none
    bool constrains = true;    // off: it may leave the content

    UIDraggableCamera() { takesFocus = false; }

    bool IsMoving() const { return isHeld || speed.Length() > 100; } // by a finger, or still from its flick
    void StayHere() { target.reset(), revealed = nullptr; }          // wherever the wheel or the focus sent it

    /// Where the content lies in the world; content that changes is measured again.
    Rect Bounds() const;

    void OnDrag(Vector2 moved);
    void OnDragEnd() { isHeld = false; }
    void OnPress(bool down);
    void OnTouch();
    void OnScroll(float notches);
    void OnReveal(Object* item);
    void OnLateFrame() override;
    void OnDisable() override { isHeld = false; } // whatever the finger does

    static void Describe(Description<UIDraggableCamera>& camera);

private:
    Vector2 WayBack(const Vector2& eye) const; // from there to where the content fills the view
    Vector2 WayTo(const Object& item) const;
    Vector2 Along(const Vector2& way) const;
    void Move(const Vector2& way);

    Vector2 speed;        // screen units a second
    Vector2 lastPosition; // to measure it while a finger moves the view
    std::optional<Vector2> target;
    Ref<Object> revealed; // stays in view until the player scrolls
    bool isHeld = false;
};
