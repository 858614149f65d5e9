#pragma once

#include "platform/ui/UIWidget.h"

/// How a movement begins and ends. What arrives settles (CubicOut), what leaves speeds up (CubicIn).
enum class Ease { Linear, CubicIn, CubicOut, BackOut, QuintOut, CubicInOut, BounceIn, BounceOut };
float Eased(Ease ease, float part);

/// Changes something of its object over time. It runs on real time, so that menus move while the game is paused, begins
/// whenever it is enabled, and stays on the object, switched off, when it has finished.
class UITween : public Component {
public:
    enum class Play { Once, Loop, PingPong }; // the last one goes back the way it came; both never finish

    float seconds = 0.28f;
    float delay = 0;
    bool everyTime = false; // begins again when its object is switched on again, as screens do that open
    Ease ease = Ease::CubicOut;
    Play play = Play::Once;
    std::string whenFinished; // a message for the receiver, its own object when none
    Ref<Object> receiver;

    bool IsFinished() const { return play == Play::Once && passed >= seconds; }

    /// Sends the object there from where it is now; a tween of the same kind that is still running gives way.
    /// Without seconds it is there at once.
    template <class Tween, class Value>
    static Tween& Begin(Object& object, const Value& to, float seconds);

    void OnEnable() override { Restart(); }
    void OnFrame() override;

    static void Describe(Description<UITween>& tween);

protected:
    virtual void Apply(float part) = 0;
    void Restart();

private:
    float Part() const; // of the way, before it is eased

    float passed = 0;
};

/// Of the object, or of its UIArea's offset when it has one.
class UITweenPosition : public UITween {
public:
    Vector3 from, to;

    static Vector3 Now(const Object& object);
    static void Describe(Description<UITweenPosition>& tween);

protected:
    void Apply(float part) override;
};

class UITweenScale : public UITween {
public:
    Vector3 from = Vector3::One, to = Vector3::One;

    static Vector3 Now(const Object& object) { return object.LocalScale(); }
    static void Describe(Description<UITweenScale>& tween);

protected:
    void Apply(float part) override { object.SetLocalScale(Lerp(from, to, part)); }
};

/// Degrees against the clock.
class UITweenRotation : public UITween {
public:
    float from = 0, to = 0;

    static float Now(const Object& object);
    static void Describe(Description<UITweenRotation>& tween);

protected:
    void Apply(float part) override;
};

/// Of the object's UIPanel, or of its widget.
class UITweenAlpha : public UITween {
public:
    float from = 0, to = 1;

    static float Now(const Object& object);
    static void Describe(Description<UITweenAlpha>& tween);

protected:
    void Apply(float part) override;
};

/// Of the object's widget.
class UITweenColor : public UITween {
public:
    Color from, to;

    static Color Now(const Object& object);
    static void Describe(Description<UITweenColor>& tween);

protected:
    void Apply(float part) override;
};

/// Moves its object softly to a place, as if on a spring, and then switches itself off. Runs on real time.
class UISpringPosition : public Component {
public:
    Vector3 target;
    float strength = 10; // the larger, the quicker
    bool worldSpace = false;
    std::string whenFinished; // a message for its own object

    void OnFrame() override;

    static void Describe(Description<UISpringPosition>& spring);
};

/// Turns its object on and on, also while the game is paused.
class UISpin : public Component {
public:
    float degreesPerSecond = -200; // against the clock

    void OnFrame() override;

    static void Describe(Description<UISpin>& spin);
};

template <class Tween, class Value>
Tween& UITween::Begin(Object& object, const Value& to, float seconds) {
    const auto now = Tween::Now(object);
    Tween& tween = object.GetOrAdd<Tween>();
    tween.from = now;
    tween.to = to;
    tween.seconds = seconds;
    tween.delay = 0;
    tween.play = UITween::Play::Once;
    tween.SetEnabled(true);
    tween.Restart();
    return tween;
}
