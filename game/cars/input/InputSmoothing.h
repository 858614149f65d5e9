#pragma once

#include <algorithm>
#include <cmath>

/// What is left of a way after so many seconds, when a sixtieth of a second leaves `share` of it: the same movement at
/// all frame rates.
inline float LeftOfWay(float share, float seconds) { return std::pow(share, seconds * 60); }

/// A control after a frame, on its way from where it is now to where the player wants it. Sensitivity 0 to 1: how
/// quickly it follows.
inline float Smoothed(float now, float wanted, float sensitivity, float seconds) {
    // A critically damped spring that begins anew in each frame, which makes steering soft but never lets it swing.
    const float settling = 0.1f - 0.09f * std::clamp(sensitivity, 0.0f, 1.0f); // seconds
    const float x = 2 / settling / 60;
    const float share = (1 + x) / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    return wanted + (now - wanted) * LeftOfWay(share, seconds);
}
