#pragma once

#include "platform/ui/UILabel.h"
#include "platform/ui/UITween.h"

/// Comes softly whenever its object is switched on, and goes the same way when SetVisible() switches it off. Both take
/// real time, so that panels also move while the game is paused.
class HUDAnimController : public Component {
public:
    float fadeSpeed = 5; // of the whole way, a second

    bool IsVisible() const { return object.IsActiveItself() && !isLeaving; }
    void SetVisible(bool show);
    void ComeAtOnce() { Apply(share = 1); }

    /// Switches any object on or off, softly if it has one of these.
    static void Show(Object& panel, bool show);

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

    static void Describe(Description<HUDAnimController>& panel);

protected:
    virtual void Apply(float newShare); // of the way: 0 is gone, 1 is there

private:
    bool Leave(bool begins);

    float share = 0;
    bool isLeaving = false;
};

/// Fades everything below its object.
class ActiveHUDController final : public HUDAnimController {
public:
    static void Describe(Description<ActiveHUDController>& panel) { panel.Base<HUDAnimController>(); }
};

/// Where something comes in and leaves. In Arabic left and right change places, as everything does.
enum class EntryPosition { Up, Right, Down, Left };

/// How far a UIArea stands from its place, whoever else moves it.
class Shift {
public:
    void Set(const Object& object, EntryPosition from, const Vector2& distance);

private:
    Vector2 now;
};

/// Slides as a whole from an edge of the screen.
class MetroPanelHUD final : public HUDAnimController {
public:
    EntryPosition entryPosition = EntryPosition::Right;

    static void Describe(Description<MetroPanelHUD>& panel);

protected:
    void Apply(float share) override;

private:
    Shift shift;
};

/// Some of what it holds slides in, one after the other, while it fades.
class AnimatedPanelHUD final : public HUDAnimController {
public:
    std::vector<Ref<Object>> children;
    EntryPosition entryPosition = EntryPosition::Up;

    static void Describe(Description<AnimatedPanelHUD>& panel);

protected:
    void Apply(float share) override;

private:
    std::vector<Shift> shifts;
};

/// Comes by a clip of its object's Animation, and goes by the same clip backwards.
class AnimatedActiveHUDController final : public HUDAnimController {
public:
    std::string showAnimation; // its name

    static void Describe(Description<AnimatedActiveHUDController>& panel);

protected:
    void Apply(float share) override;
};

/// A text that looks out from behind an edge: all of it when it is new or the player clicks on it, until he does so
/// again or has had time to read.
class ActiveText final : public Component {
public:
    Ref<UILabel> text;
    Ref<Object> arrow;          // points where a click leads: out of the edge, or back; none is fine, too
    float visibleDuration = 60; // seconds, also while the game is paused
    float outPercent = 0.6f;    // of its size that hides then
    EntryPosition entryPosition = EntryPosition::Up;

    bool IsVisible() const { return left > 0; }
    void SetText(const std::string& newText); // and shows it

    void OnClick() { left = IsVisible() ? 0 : visibleDuration; }
    void OnEnable() override { Place(); }
    void OnFrame() override;

    static void Describe(Description<ActiveText>& tab);

private:
    void Place();

    float left = 0, share = 0;
    bool isOut = false;
    Shift shift;
};

/// The part of the area above that an object's UIArea covers.
struct Anchors {
    Vector2 min, max;

    static void Describe(Description<Anchors>& anchors);
};

/// Of the object's UIArea, which grows and moves with what is above it.
class TweenAnchorMaxMin final : public UITween {
public:
    Anchors from, to;

    static void Describe(Description<TweenAnchorMaxMin>& tween);

protected:
    void Apply(float part) override;
};
