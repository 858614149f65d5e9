#pragma once

#include "platform/ui/UILabel.h"

/// The player's race in numbers: his place, his lap and his time, and a warning when he drives the wrong way. They are
/// seen only in a race.
class RacingHUD : public Component {
public:
    Ref<UILabel> order, lapCounter, time;
    Ref<Object> wrongWay;

    static void Describe(Description<RacingHUD>& display);
    void OnFrame() override;
};
