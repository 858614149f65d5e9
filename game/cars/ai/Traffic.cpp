#include "game/cars/ai/Traffic.h"

constexpr float carLength = 4.8f, carWidth = 2.1f, fromEdge = 1.3f; // metres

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

/// How fast one drives to stay so many metres behind somebody.
static float SpeedBehind(const CarOnLine& other, float gap, float room) {
    return other.speed + std::max(gap - room, -2 * room) * 0.9f;
}

PlaceInTraffic FindPlace(const CarOnLine& me, std::span<const CarOnLine> others, const RacingLineNode& road,
                         float length) {
    const auto aheadBy = [&](const CarOnLine& other) { return std::remainder(other.along - me.along, length); };
    constexpr float step = 0.7f, farthest = 6; // metres
    const float left = -std::min(road.leftBorderDistance - fromEdge, farthest);
    const float right = std::min(road.rightBorderDistance - fromEdge, farthest);

    PlaceInTraffic best;
    float least = std::numeric_limits<float>::max();
    const auto consider = [&](float aside) {
        float cost = std::abs(aside) * 0.06f + std::abs(aside - me.aside) * 0.05f;
        for (const CarOnLine& other : others) cost += Nuisance(me, other, aheadBy(other), aside);
        if (cost >= least) return;
        least = cost;
        best.aside = aside;
    };
    consider(0);
    for (float aside = left; aside <= right; aside += step) consider(aside);

    for (const CarOnLine& other : others) {
        const float gap = aheadBy(other) - carLength;
        const bool isInFront = gap > -1 && gap < 25 && std::abs(other.aside - me.aside) < carWidth;
        if (isInFront) best.speed = std::min(best.speed, SpeedBehind(other, gap, 0.5f));
    }
    best.speed = std::max(best.speed, 3.0f);
    return best;
}

PlaceInTraffic FindParking(const CarOnLine& me, std::span<const CarOnLine> others, const RacingLineNode& road,
                           float length) {
    const auto aheadBy = [&](const CarOnLine& other) { return std::remainder(other.along - me.along, length); };
    const auto isAt = [](const CarOnLine& other, float aside) {
        return std::abs(other.aside - aside) < carWidth + 0.5f;
    };
    float nearer = fromEdge - road.leftBorderDistance, farther = road.rightBorderDistance - fromEdge;
    if (me.aside > 0) std::swap(nearer, farther);
    const bool isTaken = std::ranges::any_of(
        others, [&](const CarOnLine& other) { return std::abs(aheadBy(other)) < carLength && isAt(other, nearer); });

    PlaceInTraffic place{.aside = isTaken ? farther : nearer};
    for (const CarOnLine& other : others) {
        const float gap = aheadBy(other) - carLength;
        const bool isInFront = gap > -1 && gap < 25 && (isAt(other, me.aside) || isAt(other, place.aside));
        if (isInFront) place.speed = std::min(place.speed, SpeedBehind(other, gap, 3));
    }
    return place;
}
