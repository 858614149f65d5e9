#pragma once

#include "platform/scene/Object.h"

/// Stands at the surface of the water: what looks from below it sees little.
class UnderwaterPostEffects : public Component {
public:
    Color FogColor{0.341f, 0.745f, 0.859f};
    float FogDensity = 0.05f; // share of light lost over a metre

    static void Describe(Description<UnderwaterPostEffects>& water);
    void OnFrame() override;
    void OnDisable() override { Dive(false); }

private:
    void Dive(bool below);

    Ref<class Sky> sky;
    Color fogAbove;
    float densityAbove = 0;
    bool isBelow = false;
};
