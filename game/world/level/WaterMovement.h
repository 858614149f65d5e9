#pragma once

#include "platform/scene/Object.h"

struct Material;

/// Lets the ripples of its object's water drift along.
class WaterMovement : public Component {
public:
    float speed = 0.1f; // tiles of the ripples' picture a second

    static void Describe(Description<WaterMovement>& water) { water.Fields<&WaterMovement::speed>(); }
    void OnStart() override;
    void OnFrame() override;

private:
    Material* water = nullptr; // the renderer's own
};
