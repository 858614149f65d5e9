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
    std::vector<Ref<Object>> outside; // hidden from who sits in the car: he has a dashboard, and a stereo to tap there

    static void Describe(Description<speedMeterGUI>& meter);
    void OnFrame() override;
};

/// A needle that turns with a car's speed.
class SpeedoMeter : public Component {
public:
    enum class Axis { X, Y, Z };

    Ref<CarControl> Car; // the one that it is in, unless a template names another
    int maxAngle = -240; // degrees that it has turned
    int maxSpeed = 240;  // at this speed, in km/h; nothing stops it there
    Axis axis = Axis::Z;

    static void Describe(Description<SpeedoMeter>& needle);
    void OnStart() override;
    void OnFrame() override;

private:
    Vector3 rest; // its angles when the car stands
};

/// Shows what its object's camera sees in a corner of the screen: the dial of a car that one watches.
class SpeedoHUD : public Component {
public:
    enum class SpeedoMeterAlighn { TopLeft, TopRight, BottomLeft, BottomRight };

    Vector2 size{0.2f, 0.2f}; // shares of the screen's width and height
    SpeedoMeterAlighn alighnment = SpeedoMeterAlighn::BottomRight;
    Vector2 offset; // of the corner that is the screen's lower left one; for reading

    static void Describe(Description<SpeedoHUD>& corner);
    void OnStart() override;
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
