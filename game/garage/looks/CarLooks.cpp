/*
 * Gathers into one value how the player has dressed himself and one of his cars, from the stored
 * preferences and from the classes that manage plates, driver and flag. The result is a snapshot:
 * later changes in the garage need a new call of OfPlayer.
 */
#include "game/garage/looks/CarLooks.h"

#include "game/core/storage/PlayerPreferences.h"
#include "game/core/storage/SharedValues.h"
#include "game/garage/looks/DriverCustomizer.h"
#include "game/garage/looks/Flags.h"
#include "game/garage/looks/PlateEditor.h"

void CarLooks::Describe(Description<CarLooks>& looks) {
    using L = CarLooks;
    looks.Fields<&L::paint, &L::plateCity, &L::plateCode, &L::plateText, &L::isFootballer, &L::suit, &L::helmet,
                 &L::country, &L::neon, &L::driver>();
}

static Color NeonColor() {
    // A part that was never stored counts as 1, so an untouched light is white and opaque.
    const auto part = [](const char* name) { return PlayerPrefsWrapper::GetFloat(name, 1); };
    return {part("NeonColor_r"), part("NeonColor_g"), part("NeonColor_b"), part("NeonColor_a")};
}

CarLooks CarLooks::OfPlayer(const std::string& carName) {
    // Only the paint is kept for each car, under its name; the other values are asked for without
    // it and so are the same for all his cars.
    return {.paint = PlayerPrefsWrapper::GetString(carName + "_bodyTexture"),
            .plateCity = NumberPlateSetter::player_Area_plate(),
            .plateCode = NumberPlateSetter::player_code_plate(),
            .plateText = NumberPlateSetter::player_number_plate(),
            .isFootballer = DriverCustomizer::IsFootballer(),
            .suit = DriverCustomizer::DriverBodyTexture(),
            .helmet = DriverCustomizer::Helmet(),
            .country = PlayerCountry(),
            .neon = NeonColor(),
            .driver = playerName};
}
