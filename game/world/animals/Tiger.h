#pragma once

#include "platform/scene/Object.h"

#include <deque>

class Animation;

/// Rides on the back seat of a car with its head in the wind. It strikes out of a window that is tapped, and roars when
/// the car takes a cone.
class Tiger : public Component {
public:
    static constexpr std::string_view LeftWindow = "left_window_clicked", RightWindow = "right_window_clicked";
    static constexpr std::string_view Cone = "cone_collected", Head = "head_clicked";

    std::deque<std::string> Events; // what it has yet to notice, one a frame

    void Notice(std::string_view event); // here and in all copies of its car

    static void Describe(Description<Tiger>&) {}
    void OnStart() override;
    void OnEnable() override;
    void OnFrame() override;

private:
    void React(Routine reaction);
    Routine IdleLoop();
    Routine ReachOut(std::string side, std::string otherSide);
    Routine Roar();
    Routine PlayToEnd(std::string clip, std::string sound = "");
    void Play(const std::string& clip, const std::string& sound = "");
    void PlayNext();
    bool IsDone() const;

    Ref<Animation> anim;
    std::string currentAnimation;
    std::string idleSide = "Right";
    bool pauseLoopAnim = false; // a reaction runs
};

/// A window of the tiger's car that can be tapped.
class MidnightWindow : public Component {
public:
    enum MidnightWindowSide { Left, Right } side = Left;

    void OnPress(bool isPressed);

    static void Describe(Description<MidnightWindow>& window);
};

/// Where one taps the tiger itself.
class TigerHead : public Component {
public:
    void OnPress(bool isPressed);

    static void Describe(Description<TigerHead>& head) { head.Messages<&TigerHead::OnPress>(); }
};
