#pragma once

#include "game/core/storage/Stored.h"

/// What the player has earned by achievements. Money buys number plates.
namespace Wallet {

inline constexpr Stored<int> money{"Money"}, stars{"Star"}, experience{"TotalXP"};

} // namespace Wallet
