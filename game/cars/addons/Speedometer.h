#pragma once

#include "game/cars/physics/CarControl.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

class CarSound;
class WorldLabel;

/// The dial on the screen.
class speedMeterGUI : public Component {
public:
    int speedValue = 0;   // km/h
    int rpmValue = 0;     // hundreds of turns a minute
    int maxRpmLimit = 80; // at the dial's end

    Ref<UIDial> dial;
    Ref<UILabel> speed, revs;

    static void Describe(Description<speedMeterGUI>& meter);
    void OnFrame() override;
};

/// Knows how fast its car is, and shows it on the dashboard, and on the dial when the player drives it.
class AttachSpeedo : public Component {
public:
    float speed = 0; // km/h
    Ref<WorldLabel> cockpit;

    static void Describe(Description<AttachSpeedo>& speedometer);
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<CarControl> car;
    Ref<CarSound> sound;
};
