#pragma once

#include "game/core/data/Catalogue.h"

/// How hard a game against the clock is. Menus and rooms count on the order.
struct DifficultyData {
    static constexpr const char *table = "difficultiesList", *kind = "DifficultyData";

    std::string name;
    std::string readableName; // the key of a text
    std::string icon, multiplayerIcon;

    static void Describe(Description<DifficultyData>& difficulty);
};
using DifficultyListData = Catalogue<DifficultyData>;
