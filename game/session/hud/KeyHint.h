#pragma once

#include "platform/ui/UILabel.h"

/// Tells on a button which key does the same, as long as the player drives by keys. In the garage one
/// doesn't know yet what he will drive with.
class KeyHint : public Component {
public:
    std::string action; // as in XInput; with none its label says what it says

    static void Describe(Description<KeyHint>& hint);
    void OnFrame() override;
};

/// Tells on a label how to drive with what the player holds in his hands.
class DrivingHint : public Component {
public:
    static void Describe(Description<DrivingHint>&) {}
    void OnEnable() override { OnFrame(); } // it is drawn in the same frame
    void OnFrame() override;
};
