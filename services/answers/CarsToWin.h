#pragma once

#include "game/backend/messages/StartUp.h"
#include "services/Services.h"

/// Which cars films win, and which new players who come by an invitation.
std::vector<ProductConfiguration> CarsToWinInSteps(const Services& services);
