#pragma once

#include "services/Services.h"

/// Keeps what a player has sent in that place and returns its address. Throws Refusal when it is none.
std::string KeepPicture(const std::string& place, const std::string& bytes, Services& services);
