#pragma once

#include "platform/scene/Object.h"

/// Begins the CycleImages of its object with another tip each time they appear, also from one run to the next.
class Tips final : public Component {
public:
    std::vector<Ref<Object>> aboutCones; // only where the player drives for some

    static void Describe(Description<Tips>& tips) { tips.Fields<&Tips::aboutCones>(); }
    void OnEnable() override;

private:
    std::vector<Ref<Object>> all;
};
