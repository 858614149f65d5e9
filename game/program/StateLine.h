#pragma once

#include <string>

/// What goes on in the game, as one line of JSON for scripts. Parts that don't exist are left out.
std::string StateLine();
