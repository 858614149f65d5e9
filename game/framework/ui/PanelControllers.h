#pragma once

#include "game/framework/ui/ChosenChild.h"
#include "platform/scene/Event.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITween.h"

namespace framework {

/// Shows and hides its object, in real time, so that panels also move while the game is paused. This one only fades;
/// those below also switch the object on and off.
class HUDAnimController : public Component {
public:
    float fadeSpeed = 1;                // of the alpha, a second
    Ref<HUDAnimController> hideHandler; // a panel in front of this one, which is hidden first, once
    bool isModal = false;

    bool IsVisible() const { return visible; } // or about to be
    void SetVisible(bool show);

    static bool ModalOnScreen(); // whether a modal one is visible

    /// Of the object's UIPanel, or of its widget; 0 without both.
    float Alpha() const;
    void SetAlpha(float alpha);

    void OnFrame() override;

    static void Describe(Description<HUDAnimController>& controller);

protected:
    virtual void VisibilityChanged() { lastRealTime = Time::RealNow(); }
    float RealStep(); // seconds since the one before, or since the visibility changed

private:
    bool visible = false;
    double lastRealTime = 0;

    static inline std::vector<Ref<HUDAnimController>> currentModals;
};

/// Fades in and out.
class ActiveHUDController final : public HUDAnimController {
public:
    void OnEnable() override { SetAlpha(0); }
    void OnFrame() override;

    static void Describe(Description<ActiveHUDController>& controller) { controller.Base<HUDAnimController>(); }

protected:
    void VisibilityChanged() override;
};

/// Comes by a clip of its object's Animation, and goes by the same clip backwards.
class AnimatedActiveHUDController final : public HUDAnimController {
public:
    std::string showAnimation; // its name; fadeSpeed is the clip's speed

    bool IsFullyVisible() const { return !isMoving; }

    void OnEnable() override;
    void OnFrame() override;

    static void Describe(Description<AnimatedActiveHUDController>& controller);

protected:
    void VisibilityChanged() override;

private:
    bool isMoving = false;
};

/// Comes in from an edge and leaves there. In Arabic left and right change places, as everything does.
struct Slide {
    enum class Edge { Up, Right, Down, Left };

    Edge entryPosition = Edge::Up;
    float animStepDuration = 0.2f; // seconds
    Ease entryMethod = Ease::CubicOut, exitMethod = Ease::CubicIn;

    Vector2 Outside(const Vector2& size) const; // how far from its place it is then

    void Enter(Object& object, const Vector2& outside) const;
    void Leave(Object& object, const Vector2& outside) const;

    static void Describe(Description<Slide>& slide);
};

/// What both sliding panels have in common.
class SlidingHUD : public HUDAnimController {
public:
    Slide slide;

    static void Describe(Description<SlidingHUD>& panel);

protected:
    void VisibilityChanged() override;
    Vector2 Outside() const; // beyond the edge of the screen

    virtual Routine Show() = 0;
    virtual Routine Hide() = 0; // ends by switching the object off
};

/// Its children slide in one after the other while it fades. They rest where their UIAreas hang, without an offset.
class AnimatedPanelHUD final : public SlidingHUD {
public:
    std::vector<Ref<Object>> children; // all of the object's own when empty
    Event<> BeforeShow, AfterShow;

    void AddChild(Object& child); // slides in at once
    void HideChildren();

    void OnCreate() override;

    static void Describe(Description<AnimatedPanelHUD>& panel);

protected:
    Routine Show() override;
    Routine Hide() override;
};

/// Slides as a whole.
class MetroPanelHUD final : public SlidingHUD {
public:
    bool reverseExit = false; // comes from the opposite edge, and leaves there

    MetroPanelHUD() { slide.entryPosition = Slide::Edge::Right; }
    void OnFrame() override {} // it doesn't fade

    static void Describe(Description<MetroPanelHUD>& panel);

protected:
    Routine Show() override;
    Routine Hide() override;

private:
    Vector2 Beyond() const { return reverseExit ? -Outside() : Outside(); }
};

/// Shows one of the panels below it at a time, each as large as itself. None moves before an index is set.
class HUDControllerGroup final : public ChosenChild<HUDAnimController> {
public:
    void OnCreate() override { StretchChildren(); }
    void OnFrame() override;

    static void Describe(Description<HUDControllerGroup>&) {}

protected:
    void IndexChanged() override;

private:
    void StretchChildren();

    std::size_t childCount = 0;
};

/// A tab with a text that looks out from behind an edge. A click pulls it out or pushes it back, and so does time.
class ActiveText final : public Component {
public:
    Ref<UILabel> text;
    Ref<Object> arrowTrans;     // is turned round while the tab is out
    float visibleDuration = 60; // seconds, also while the game is paused
    float outPercent = 0.6f;    // of its size that hides
    Slide slide;

    bool IsVisible() const { return visible; }
    void SetVisible(bool show);
    void SetText(const std::string& newText); // and shows it; without text there is nothing to see

    void OnClick() { SetVisible(!visible); }
    void OnEnable() override;
    void OnFrame() override;

    static void Describe(Description<ActiveText>& tab);

private:
    void ShowUnlessEmpty();

    bool visible = false;
    float visibleTimer = 0;
};

/// Fades its object in when it is switched on, and out before it is switched off, in game time.
class PanelFadeEffect final : public Component {
public:
    static inline float Duration = 0.5f; // seconds

    void SetShown(bool show);

    void OnEnable() override { isShown = true; }
    void OnFrame() override;

    static void Describe(Description<PanelFadeEffect>&) {}

private:
    bool isShown = false;
};

/// Holds its object's alpha, for code that fades it by itself.
class PanelAlphaEffect final : public Component {
public:
    void SetShown(bool show); // it begins unseen
    float Alpha() { return object.GetOrAdd<UIPanel>().alpha; }
    void SetAlpha(float alpha) { object.GetOrAdd<UIPanel>().alpha = Clamp01(alpha); }

    static void Describe(Description<PanelAlphaEffect>&) {}

private:
    bool isShown = false;
};

} // namespace framework
