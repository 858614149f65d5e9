#include "game/garage/GarageScenes.h"

bool IsGarage(std::string_view scene) {
    constexpr std::string_view word = "mainmenu";
    const auto isSame = [](unsigned char letter, char wanted) { return std::tolower(letter) == wanted; };
    return std::search(scene.begin(), scene.end(), word.begin(), word.end(), isSame) != scene.end();
}
