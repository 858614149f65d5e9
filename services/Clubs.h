#pragma once

#include "services/Services.h"

#include <optional>

struct ClubCard {
    std::string name, owner;
    int rank = 0, members = 0;
};
std::optional<ClubCard> ClubOf(const std::string& player, Services& services); // none: he is in none

/// What a player has won counts for his club as well. Its event counts only what he won in games played for it.
void CountForClub(const std::string& player, int experience, int inEvents, Services& services);
