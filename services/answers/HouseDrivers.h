#pragma once

#include "services/Services.h"

/// The game's own drivers "tolvane-1" to "tolvane-5", so that nobody stands on a board or looks for a club alone. They
/// win a little each day, until there are enough players.
void LetHouseDriversDrive(Services& services);

/// They have driven on all days of a week, also on those on which nobody looked.
void LetHouseDriversFinish(int week, Services& services);

bool IsOfHouse(const std::string& player);
