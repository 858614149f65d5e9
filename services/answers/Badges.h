#pragma once

#include "services/answers/Players.h"

/// What a player has won, named like the pictures.
std::vector<std::string> BadgesOf(const StoredPlayer& player, Services& services);

/// What others see beside his name. Empty: he has chosen none, or the reason for it is gone.
std::string ShownBadge(const StoredPlayer& player, Services& services);
