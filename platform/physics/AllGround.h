#pragma once

#include "platform/physics/Layer.h"

constexpr bool Has(LayerMask layers, int layer) { return layers >> layer & 1; }

/// What one can stand on: roads, the land round them, and race courses.
inline LayerMask AllGround() {
    static const LayerMask ground = MaskOf("ground", "Groundouter", "race");
    return ground;
}
