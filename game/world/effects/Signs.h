#pragma once

#include "game/world/effects/Ambience.h"
#include "platform/render/Material.h"

class WorldLabel;

/// Runs a sheet of pictures as a film on the mesh of its object.
class AnimatedTextureUV : public Component {
public:
    TexturePtr picture;                              // the sheet, row by row
    bool isRelief = false;                           // it holds slopes, as of water that ripples, not what shines
    int uvAnimationTileX = 24, uvAnimationTileY = 1; // pictures in a row, and rows
    float framesPerSecond = 10;

    static void Describe(Description<AnimatedTextureUV>& film);
    void OnStart() override;
    void OnFrame() override;

private:
    Material* screen = nullptr; // the renderer's own
};

/// A sign of glass tubes that is about to fail: now and then it goes out for a moment, and comes back trembling.
class RandomGlowScript : public Component {
public:
    int Random1 = 1, Random2 = 7; // tenths of a second without light: at least, and less than that
    float WaitTime = 7;           // seconds from one time to the next

    static void Describe(Description<RandomGlowScript>& sign);
    void OnStart() override;

private:
    Routine Flicker();

    Ref<WorldLabel> words;
    Color lit;
};
