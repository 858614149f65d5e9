#include "game/garage/GarageScenes.h"

#include "game/core/storage/PlayerPreferences.h"

bool IsGarage(std::string_view scene) {
    constexpr std::string_view word = "mainmenu";
    const auto isSame = [](unsigned char letter, char wanted) { return std::tolower(letter) == wanted; };
    return std::search(scene.begin(), scene.end(), word.begin(), word.end(), isSame) != scene.end();
}

std::string LastGarage() {
    const std::string stored = PlayerPrefsWrapper::GetString("Last_Garage");
    for (const char* garage : {"MainmenuAirplane", "MainmenuSoccer", "MainMenuOrvanis"})
        if (stored == garage) return stored;
    return "MainmenuGarage";
}
