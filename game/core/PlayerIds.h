#pragma once

#include <string>
#include <string_view>

// One player may have several ids, one for each edition of the game.

/// What they have in common: "g12_#$_pro" is "g12".
std::string GetFirstPartId(std::string_view profileId);

bool SamePlayer(std::string_view one, std::string_view other);
bool IsMe(std::string_view player); // who plays here

/// The sibling edition gives its player an id of his own for profiles, reviews and the chat; all others have one.
std::string InThisEdition(const std::string& player);
bool IsSiblingEdition(); // what is played here

/// The picture of the edition that an id names.
const char* EditionIcon(std::string_view profileId);
