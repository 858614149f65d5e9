#pragma once

#include "platform/render/Camera.h"
#include "platform/render/Visible.h"

/// Stands at the surface of the water: what looks from below it sees little, and beams of sunlight before it.
class UnderwaterPostEffects : public Visible {
public:
    Color FogColor{0.341f, 0.745f, 0.859f};
    float FogDensity = 0.05f;                 // share of light lost over a metre
    float SunShuftsIntensity = 1.5f;          // of the beams
    Vector3 SunShaftTargetPosition{0, 7, 10}; // where they come from, as the eye sees it

    static void Describe(Description<UnderwaterPostEffects>& water);
    void OnFrame() override;
    void OnDisable() override { Dive(nullptr); }
    void AddTo(DrawList& list) override;

private:
    void Dive(Camera* eye);

    Ref<class Sky> sky;
    Daylight above;
    Ref<Camera> below; // the eye that is; none above the water
    Camera::Clear usualClear{};
};
