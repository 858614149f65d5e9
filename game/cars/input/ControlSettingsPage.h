#pragma once

#include "platform/ui/UILabel.h"

/// Where the player chooses how to drive, or how loud it is. Each switch and slider stands in a row that is named after
/// the key it is kept under; what the template gives it counts until the player changes it. The level hears of it all
/// when the page closes.
class ControlSettingsPage : public Component {
public:
    void Activate();              // another way to drive was chosen
    void KeepSwitch(bool on);     // of the switch that was clicked
    void KeepSlider(float value); // of the slider that was moved

    Ref<Object> controlTypes;        // the buttons to choose by, with the names of the control types
    Ref<UILabel> howTo;              // tells how one drives with the chosen one
    Ref<Object> controls;            // shows with what: the child of its name
    std::vector<Ref<Object>> ofTilt; // what is only there on machines that feel how they are held
    Ref<Object> wheel;               // the way to a steering wheel's settings, while there is one

    static void Describe(Description<ControlSettingsPage>& page);
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void Try(std::string_view volume);

    double tried = -1; // real time at which a volume was last heard
};
