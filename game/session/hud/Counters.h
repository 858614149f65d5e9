#pragma once

#include "platform/ui/UIPlate.h"

/// A number on a plate: cones, which the session writes, or the time left. It beats when it changes; time only does so
/// in the last ten seconds, when its plate is red and it ticks, ever higher.
class CounterPlate : public Component {
public:
    bool isTime = false;
    Ref<UIPlate> plate;
    Ref<UILabel> label;

    static constexpr int callOrder = 10; // after who writes it
    static void Describe(Description<CounterPlate>& counter);
    void OnEnable() override { OnLateFrame(); } // it is drawn in the same frame
    void OnLateFrame() override;

private:
    std::string shown;
};

/// Counts up to what its label says when it appears, with a tick at each step.
class RisingNumber : public Component {
public:
    float seconds = 0.8f; // of the way

    static constexpr int callOrder = 10; // after who writes it
    static void Describe(Description<RisingNumber>& number) { number.Fields<&RisingNumber::seconds>(); }
    void OnEnable() override { passed = 0, shown = 0; }
    void OnLateFrame() override;

private:
    float passed = 0;
    int goal = 0, shown = 0;
};
