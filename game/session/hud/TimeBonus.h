#pragma once

#include "platform/ui/UILabel.h"

/// Seconds that the player has won: they rise where the cone stood and fly to the clock.
class TimeBonus : public Component {
public:
    float seconds = 0.9f; // of the way
    Ref<UILabel> label;

    void Show(int won, const Vector3& place); // in the world

    static void Describe(Description<TimeBonus>& bonus);
    void OnFrame() override;

private:
    Vector3 ClockPlace() const;

    Vector3 start; // in the interface
    float passed = 0;
};
