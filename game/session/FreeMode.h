#pragma once

#include "platform/scene/Only.h"

/// Driving without a goal: there tyres wear off, and the log has to tell how far they have. Switched on when that is
/// what the player chose.
class InitializeFreeMode : public Component {
public:
    static inline Only<InitializeFreeMode> instance;

    static void Describe(Description<InitializeFreeMode>&) {}
    void OnCreate() override;
    void OnFrame() override;

private:
    float recordTyreHealthElapsed = 0; // seconds since it was last written down how worn the tyres are
};
