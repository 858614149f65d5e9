#pragma once

#include "platform/scene/Object.h"

/// Notices when the player drifts.
class RizidCalculator : public Component {
public:
    bool skiding = false;
    bool stright = false; // the car goes where it points
};
