#pragma once

#include "platform/scene/Object.h"

class UIBar;
class UILabel;

/// Whether the player's car is being repaired, and how much rubber its tyres have left where they wear off. A tyre that
/// will soon burst blinks, and is heard once. Below it lie "WheelFL", "WheelFR", "WheelRL" and "WheelRR", each a bar
/// with a "Label".
class carBodyStatus : public Component {
public:
    float warnBelow = 0.2f; // of a new tyre
    Ref<Object> repairing;  // shown meanwhile
    Ref<Object> stuck;      // tells a driver with a keyboard how he gets away

    static void Describe(Description<carBodyStatus>& status);
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    struct Tyre {
        Ref<UIBar> bar;
        Ref<UILabel> label;
        bool wasLow = false;
    };
    void Show(Tyre& tyre, float health) const;

    std::array<Tyre, 4> tyres; // FL, FR, RL, RR
};
