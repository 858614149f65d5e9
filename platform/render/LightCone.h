#pragma once

#include "platform/render/Visible.h"

/// The light that a lamp throws ahead, along its object's z axis. It brightens what stands in its way, but casts no
/// shadows. The lamp itself shines by its material. In full sunlight nobody would see it, so nothing is drawn.
class LightCone : public Visible {
public:
    Color color;
    float strength = 1; // 1 is as bright as daylight in the shade, some metres ahead
    float reach = 35;   // metres
    float angle = 60;   // degrees, from one side of the cone to the other

    static void Describe(Description<LightCone>& cone) {
        cone.Fields<&LightCone::color, &LightCone::strength, &LightCone::reach, &LightCone::angle>();
    }

    void AddTo(DrawList& list) override;
};
