#pragma once

#include "platform/base/Math.h"

#include <string>
#include <string_view>
#include <vector>

// Small pieces of what is stored about a player and sent to others.

/// The player's own part of an id that also names an edition of the game: "g12_#$_pro" is "g12".
std::string GetFirstPartId(std::string_view profileId);

/// Colours of smoke. At most 4095 fit; an error is logged and leaves out the rest.
std::string SerializeColors(const std::vector<Color>& colors);

/// Colours that the data is too short for are clear.
std::vector<Color> DeserializeColors(std::string_view data);
