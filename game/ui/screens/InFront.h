#pragma once

#include "platform/scene/Object.h"

/// A window that stands in front of the game without being one of GuiManager's screens: dialogs, inbox, gifts,
/// tutorials. While one is open, keys and gamepads belong to it and no longer to the car.
class InFront : public Component {
public:
    static InFront* Latest(); // of those that want the keys; null when none is open

    /// Whether it wants them, as long as it is active.
    virtual bool WantsKeys() const { return true; }

    /// The player presses Escape, or B or Start on a gamepad. False when that means what lies behind.
    virtual bool StepBack() {
        object.SetActive(false);
        return true;
    }

    /// Whether the player has to answer it first: then stepping back means nothing that lies behind.
    virtual bool IsQuestion() const { return false; }

    /// Whether it fills the screen, as GuiManager's screens do: what lies behind makes room for it.
    virtual bool IsScreen() const { return false; }

    /// All screens are being closed.
    virtual void OnClearGui() {}

    static const std::vector<InFront*>& All(); // the latest is the last

    void OnEnable() override;
    void OnDisable() override;
};
