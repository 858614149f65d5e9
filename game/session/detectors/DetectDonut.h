#pragma once

#include "platform/scene/Object.h"

/// Notices when a car spins round.
class DetectDonut : public Component {
public:
    float angle = 0; // by which the heading changed in the latest step while it spins, degrees; positive to the right
};
