#pragma once

#include "platform/scene/Only.h"

#include <string>
#include <string_view>

/// Whether a scene is one of the garages, from which everything starts: "mainmenu" stands in its name, in any letters.
bool IsGarage(std::string_view scene);

std::string LastGarage(); // the one that the player was in last

/// The plate with the player's name in the garage.
class GarageName : public Component {
public:
    static inline Only<GarageName> instance;

    void Refresh() {}
};
