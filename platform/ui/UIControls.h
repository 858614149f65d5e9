#pragma once

#include "platform/ui/UIPlate.h"
#include "platform/ui/UITexture.h"

/// Something that the player changes or sets off, and that tells others. Who else sits on its object hears "OnClick"
/// and the other messages of UICamera as well.
class UIControl : public UITouch {
public:
    std::string message; // sent when it was used; none: nobody is told
    Ref<Object> target;  // gets the message; without one it goes to the first object above that listens

    void Tell(const MessageArgument& argument = {}); // sends it

    /// While such a message is delivered: the control that sends it. Null otherwise.
    static UIControl* Sender();

    static void Describe(Description<UIControl>& control);
};

/// Sinks under the finger and knocks.
class UIButton : public UIControl {
public:
    std::string sound = "press"; // a role of the skin

    void OnPress(bool down);
    void OnHover(bool on) { isHovered = on; }
    void OnClick() { Tell(); }

    bool IsDown() const { return isDown; }
    bool IsHovered() const { return isHovered; }

    void OnCreate() override { plate = object.GetInChildren<UIPlate>(); }
    void OnFrame() override;
    void OnDisable() override { isDown = isHovered = false; }

    static void Describe(Description<UIButton>& button);

private:
    Ref<UIPlate> plate;
    bool isDown = false, isHovered = false;
};

/// On or off. Its message carries which.
class UICheckbox : public UIControl {
public:
    bool isChecked = false;
    Ref<UITexture> mark;

    void Set(bool checked); // and tells
    void OnClick() { Set(!isChecked); }
    void OnFrame() override;

    static void Describe(Description<UICheckbox>& checkbox);
};

/// A value from 0 to 1, which its message carries.
class UISlider : public UIControl {
public:
    float value = 0;
    bool isHeld = false;   // by the player's finger; leave the value alone meanwhile
    int steps = 0;         // how many values there are; 0: any
    Ref<UIArea> bar, knob; // the first is stretched to the value, the second stands there

    void Set(float newValue); // and tells
    void OnPress(bool down);
    void OnDrag(Vector2) { FollowPointer(); }
    bool OnKey(Key key) override;
    void OnFrame() override;
    void OnDisable() override { isHeld = false; } // whatever the finger does

    static void Describe(Description<UISlider>& slider);

private:
    void FollowPointer();
    bool RunsLeft() const;
};
