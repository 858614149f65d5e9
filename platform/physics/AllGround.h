#pragma once

#include "platform/physics/Layer.h"

/// What one can stand on: roads, the land round them, and race courses.
inline LayerMask AllGround() {
    static const LayerMask ground = MaskOf("ground", "Groundouter", "race");
    return ground;
}
