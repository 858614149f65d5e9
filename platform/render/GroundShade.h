#pragma once

#include "platform/render/Visible.h"

/// Little light of the sky reaches the ground under a car: a soft dark spot that follows the ground below its object.
class GroundShade : public Visible {
public:
    Vector2 size{2.7f, 5.8f}; // metres, across and along
    float strength = 0.9f;    // 0 to 1
    float shown = 1;          // share of that: less from far away

    static void Describe(Description<GroundShade>& shade) {
        shade.Fields<&GroundShade::size, &GroundShade::strength>();
    }

    void AddTo(DrawList& list) override;
};
