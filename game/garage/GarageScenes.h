#pragma once

#include "platform/scene/Only.h"

/// The plate with the player's name in the garage.
class GarageName : public Component {
public:
    static inline Only<GarageName> instance;

    void Refresh() {}
};
