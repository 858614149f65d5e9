#pragma once

#include "platform/base/Math.h"

#include <string>
#include <string_view>
#include <vector>

// The colours of a player's smoke, as they are stored and sent to others.

/// At most 4095 fit; an error is logged and leaves out the rest.
std::string SerializeColors(const std::vector<Color>& colors);

/// Colours that the data is too short for are clear.
std::vector<Color> DeserializeColors(std::string_view data);
