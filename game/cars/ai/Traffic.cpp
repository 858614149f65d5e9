#include "game/cars/ai/Traffic.h"

constexpr float carLength = 4.8f, carWidth = 2.1f; // metres

static bool IsBeside(float ahead) { return std::abs(ahead) < carLength + 1.5f; }

/// How much a driver minds a car when he drives there: 0 not at all, 1 when he would hit it.
static float Nuisance(const CarOnLine& me, const CarOnLine& other, float ahead, float aside) {
    constexpr float atRest = 1; // m/s
    const float room =
        carWidth + (other.speed < atRest ? 1.8f : 0.7f); // from middle to middle; who stands can't give way
    const float overlap = 1 - std::abs(aside - other.aside) / room;
    if (overlap <= 0) return 0;
    if (IsBeside(ahead)) return 3 + overlap;
    if (ahead < 0) return 0;
    const float closing = me.speed - other.speed, reach = 9 + 2.5f * std::max(closing, 0.0f);
    return ahead < reach ? 1.5f * overlap * (1.2f - ahead / reach) : 0;
}

PlaceInTraffic FindPlace(const CarOnLine& me, std::span<const CarOnLine> others, const RacingLineNode& road,
                         float length, bool parks) {
    const auto aheadBy = [&](const CarOnLine& other) { return std::remainder(other.along - me.along, length); };
    constexpr float fromEdge = 1.3f, step = 0.7f, farthest = 6; // metres
    const float left = -std::min(road.leftBorderDistance - fromEdge, farthest);
    const float right = std::min(road.rightBorderDistance - fromEdge, farthest);
    const float wish = parks ? std::max(right, 0.0f) : 0;

    PlaceInTraffic best;
    float least = std::numeric_limits<float>::max();
    const auto consider = [&](float aside) {
        float cost = std::abs(aside - wish) * 0.06f + std::abs(aside - me.aside) * 0.05f;
        for (const CarOnLine& other : others)
            if (!parks || IsBeside(aheadBy(other))) cost += Nuisance(me, other, aheadBy(other), aside);
        if (cost >= least) return;
        least = cost;
        best.aside = aside;
    };
    consider(wish);
    for (float aside = left; aside <= right; aside += step) consider(aside);

    for (const CarOnLine& other : others) {
        const float gap = aheadBy(other) - carLength;
        const bool isInFront = gap > -1 && gap < 25 && std::abs(other.aside - me.aside) < carWidth;
        if (isInFront) best.speed = std::min(best.speed, other.speed + std::max(gap - 0.5f, -1.0f) * 0.9f);
    }
    best.speed = std::max(best.speed, 3.0f);
    return best;
}
