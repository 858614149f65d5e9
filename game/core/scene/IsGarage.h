#pragma once

#include "platform/base/Words.h"

/// Whether a scene is one of the garages, from which everything starts: "mainmenu" stands in its name, in any letters.
inline bool IsGarage(std::string_view scene) { return Lower(scene).find("mainmenu") != std::string::npos; }
