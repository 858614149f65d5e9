#pragma once

#include "game/world/effects/Ambience.h"

class LightCone;

/// Lets the light of a fire tremble: every moment it is on its way to another strength, reach and colour.
class FlickerLight : public Component {
public:
    float lampSpeed = 0.1f;                                         // seconds between two new aims
    float minIntens = 0.7f, maxIntens = 1.3f;                       // of the strength that the light has by itself
    float minRange = 0.85f, maxRange = 1.1f;                        // likewise of its reach
    float intens_Speed = 9, range_Speed = 12, col_Speed = 1.5f;     // share of the way that it goes in a second
    Color col_Blend1{1, 0.62f, 0.26f}, col_Blend2{1, 0.36f, 0.12f}; // its colour lies between them

    static void Describe(Description<FlickerLight>& light);
    void OnStart() override;
    void OnLateFrame() override;

private:
    Ref<LightCone> light;
    float usualStrength = 1, usualReach = 1;
    float randomIntens = 1, randomRange = 1;
    Color refCol;
    double nextAim = 0; // game time
};
