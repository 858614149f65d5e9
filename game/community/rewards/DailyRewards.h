#pragma once

#include "platform/scene/Only.h"

/// Looks for rewards that wait for the player.
class RewardsChecker : public Component {
public:
    static inline Only<RewardsChecker> instance;

    Ref<Object> carsGrid; // of the garage
};
