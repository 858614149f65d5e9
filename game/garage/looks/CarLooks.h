#pragma once

#include "platform/base/Math.h"
#include "platform/scene/Component.h"

#include <string>

/// How a car looks, and who drives it. Whoever makes a car tells it by NetworkRigidbody::Dress: the session for the
/// player's own, an opponent's template for his, a room for those of other players. No car asks what the player wears.
struct CarLooks {
    std::string paint;                           // see BodyTexture.h; empty leaves the template's
    std::string plateCity, plateCode, plateText; // see NPPrefab
    bool isFootballer = false;
    std::string suit = "Body/racerDiff1", helmet = "standardhelmet";
    std::string country;  // whose flag he holds out
    Color neon{};         // of the light below cars that have one
    std::string driver{}; // his name; empty for who hasn't chosen one

    /// As the player has dressed himself and this car in the garage.
    static CarLooks OfPlayer(const std::string& carName);

    static void Describe(Description<CarLooks>& looks);
};
