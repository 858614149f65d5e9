#pragma once

#include "platform/base/Colors.h"

/// The row of the player himself, or of what he has chosen in a list, is white.
struct RowColors {
    explicit RowColors(bool isWhite)
        : ground(ColorNamed(isWhite ? "plate" : "row")),
          text(ColorNamed(isWhite ? "ink" : "plate")),
          faint(ColorNamed(isWhite ? "kerb" : "haze")) {}

    Color ground, text, faint; // the last one for what stands beside
};
