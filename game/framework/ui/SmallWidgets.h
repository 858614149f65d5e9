#pragma once

#include "platform/input/Key.h"
#include "platform/scene/Event.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

// Widgets with one purpose each.

namespace framework {

/// Clicks its object when a key goes down.
class KeyButton final : public Component {
public:
    Key key = Key::None;

    void OnFrame() override;

    static void Describe(Description<KeyButton>& button) { button.Fields<&KeyButton::key>(); }
};

/// Two clicks within a second of game time lead back to the scene "launcher".
class LauncherLaunch final : public Component {
public:
    void OnClick();

    static void Describe(Description<LauncherLaunch>& launch) { launch.Messages<&LauncherLaunch::OnClick>(); }

private:
    double lastClickTime = -1;
};

/// Turns its object in game time; UISpin goes on during a pause.
class Spinner final : public Component {
public:
    float stepSize = 5; // degrees a second

    void OnFrame() override;

    static void Describe(Description<Spinner>& spinner) { spinner.Fields<&Spinner::stepSize>(); }
};

/// Counts game time down to nothing. The last fifth is coloured.
class TimerGUI final : public Component {
public:
    double duration = 30; // seconds
    Ref<UILabel> minutesLabel, secondsLabel;
    Ref<UIBar> progressImage;
    Color startColor, endColor{1, 0, 0};
    Event<> OnTimeFinished;

    void ResumeTimer(double passed); // goes on from there
    bool IsCounting() const { return timerEnabled; }

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override { timerEnabled = false; }

    static void Describe(Description<TimerGUI>& timer);

private:
    void Show();

    double time = 0; // seconds that have passed
    bool timerEnabled = false;
};

/// How much room something takes in a row, in screen units.
struct RoomInRow {
    float least = 0, preferred = 0;
    float flexible = 0; // its share of what is left over

    static void Describe(Description<RoomInRow>& room);
};

struct PlaceInRow {
    float start, size;
};

/// The first one stands at the right end. When nothing is flexible, `alignment` says where in a wider row they stand: 0
/// is its left end, 1 its right one.
std::vector<PlaceInRow> LayOutFromRight(const std::vector<RoomInRow>& rooms, float width, float spacing,
                                        float alignment);

/// What a child of a RightHorizontalLayoutGroup asks for; one without gets it from its size.
class LayoutElement final : public Component {
public:
    RoomInRow width, height;

    static void Describe(Description<LayoutElement>& element);
};

/// Puts its active children beside each other within its UIArea, the first one where reading ends. A child may be such
/// a row itself: it asks for the room that its own children need.
class RightHorizontalLayoutGroup final : public Component {
public:
    Vector2 paddingLow, paddingHigh; // left and below, right and above
    float spacing = 0;               // between them
    Vector2 childAlignment{0, 1};    // of all in the room that they leave; 1: right, above
    bool childForceExpandWidth = false, childForceExpandHeight = false;

    RoomInRow Width() const;
    RoomInRow Height() const;

    void OnLateFrame() override;

    static void Describe(Description<RightHorizontalLayoutGroup>& group);

private:
    struct Child {
        UIArea& area;
        RoomInRow width, height;
    };
    std::vector<Child> Row() const;
};

/// Copies of a picture run after the pointer, each behind the one before, and vanish where they reach it.
class MouseTrail final : public Component {
public:
    std::string texture2d;

    void OnStart() override;
    void OnFrame() override;

    static void Describe(Description<MouseTrail>& trail) { trail.Fields<&MouseTrail::texture2d>(); }
};

} // namespace framework
