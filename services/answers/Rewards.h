#pragma once

#include "game/backend/messages/Rewards.h"
#include "services/answers/Players.h"

/// Lets the player win something, which his game offers him in the garage. The occasion is the player's own, as in
/// "competition 2861": whatever gives it twice gives it once.
void GiveReward(const std::string& player, const std::string& occasion, Reward reward, Services& services);

/// So many films, seen for nitrous, bring something more.
inline constexpr int FilmsForAReward = 50;

/// Small rewards of a club say the same, for the game offers them together.
inline constexpr char ThanksFromClub[] = "Thanks from your club!";

/// What driving alone brings: something for the first drive, for each milestone of his experience, and for films.
/// He had `before` experience until now.
void RewardDriving(const StoredPlayer& player, int before, Services& services);

/// The car that can be won, and what those may choose who have it.
const std::vector<std::string>& GrandPrizes();
