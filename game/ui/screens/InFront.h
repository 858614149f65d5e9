#pragma once

#include "platform/scene/Object.h"

/// A window that opens in front of the game without being one of GuiManager's screens: dialogs, inbox, gifts, tutorials.
/// As long as it's active it stands in that list, and what the player presses belongs to the last one there.
class InFront : public Component {
public:
    /// The player presses Escape, B or Start on a gamepad, or a button that leads back.
    virtual void StepBack() { object.SetActive(false); }

    /// Whether it fills the screen: what lies behind makes room for it, and it closes with all screens.
    virtual bool IsScreen() const { return false; }

    void OnEnable() override { Enter(); }
    void OnDisable() override { Leave(); }

protected:
    void Enter(); // also from behind others
    void Leave();
};
