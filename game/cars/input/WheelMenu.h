#pragma once

#include "game/cars/input/WheelInput.h"
#include "platform/ui/UILabel.h"

/// Watches all that a steering wheel sends, until the player moves one axis far or presses a button.
class InputScan {
public:
    /// Call it now and then. The input's number, or -1 as long as there is none.
    int ScanInput(const WheelInput& wheel);

private:
    struct Range {
        float least, most;
    };
    std::map<int, Range> seen; // by the input's number
};

/// Where the player sets up his steering wheel. A row that bears the name of a GameOptions::InputType shows what does
/// it, and how far it is pressed just now; a click asks for another input.
class WheelMenu : public Component {
public:
    Ref<Object> dialog;                 // that waits for an input
    Ref<UILabel> wanted;                // in the dialog: for what
    Ref<UILabel> controller;            // the wheel's name
    Ref<Object> next;                   // the button that leads to another one, while there is one
    Ref<UILabel> axes, buttons, others; // all that it sends, one a line
    Ref<Object> alongRow;               // pulls a stick forwards and back

    void SetInput();          // for the row that was clicked
    void ClearInput();        // nothing shall do it
    void Take(Key key);       // pressed in the dialog
    void StopScan();          // no input is wanted any more
    void SetOption(bool on);  // by the switch that was clicked
    void SetGain(float gain); // 0 to 1
    void NextController() { WheelInput::NextController(); }
    void SaveSetup();

    void TryForce(bool on);    // by the switch that was clicked
    void TryPull(float share); // 0.5: not at all
    void TryLeds(float share);
    void TryCollision();

    static void Describe(Description<WheelMenu>& menu);
    void OnFrame() override;
    void OnDisable() override;
    void OnPause(bool paused) override;

private:
    Routine Scan();
    void ShowOptions(const WheelInput& wheel) const;
    void ShowRow(const Object& row, GameOptions::InputType type, const WheelInput& wheel) const;
    void ShowAll(const WheelInput& wheel) const;

    GameOptions::InputType scanType = GameOptions::None;
    Forces::Force pull; // that is tried
};
