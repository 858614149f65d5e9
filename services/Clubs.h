#pragma once

#include "services/Services.h"

/// What a player has won counts for his club as well, and for its event.
void CountForClub(const std::string& player, int experience, Services& services);
