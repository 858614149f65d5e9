#pragma once

#include "game/cars/ai/RacingLine.h"

#include <span>

/// A car on a racing line, as other drivers see it.
struct CarOnLine {
    float along = 0, aside = 0; // metres from the line's start, and to its right
    float speed = 0;            // m/s
};

/// Where a driver goes among others, and how fast.
struct PlaceInTraffic {
    float aside = 0;    // metres to the right of the line
    float speed = 1000; // m/s, at most
};

/// Who is slower is passed on the side that has room, who drives beside one keeps his, and where there is no way past
/// one waits behind. The road is that at the driver's place.
PlaceInTraffic FindPlace(const CarOnLine& me, std::span<const CarOnLine> others, const RacingLineNode& road,
                         float length);

/// The same for who wants to stop: at the nearer edge, or at the other one if somebody is beside him there.
PlaceInTraffic FindParking(const CarOnLine& me, std::span<const CarOnLine> others, const RacingLineNode& road,
                           float length);
