#pragma once

#include "game/backend/messages/StartUp.h"
#include "game/backend/scoring/PlayerTotals.h"
#include "services/Services.h"

/// Which cars films win, and which new players who come by an invitation.
std::vector<ProductConfiguration> CarsToWinInSteps(const Services& services);

/// Friends won another car before: those who had come for it count for today's.
void KeepFriends(PlayerTotals& totals);
