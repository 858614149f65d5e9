#pragma once

#include "platform/scene/Object.h"

/// Begins the CycleImages of its object with another tip each time they appear, also from one run to the next.
class Tips final : public Component {
public:
    static void Describe(Description<Tips>&) {}
    void OnEnable() override;
};
