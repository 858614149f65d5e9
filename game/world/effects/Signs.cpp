/*
 * Animates signs in two ways. AnimatedTextureUV shrinks the texture to one picture of a sheet and
 * moves its offset from frame to frame; RandomGlowScript runs an endless routine that dims a label
 * and lets it stutter back to its full colour. Both take what they change from their own object in
 * OnStart.
 */
#include "game/world/effects/Signs.h"

#include "platform/render/MeshRenderer.h"
#include "platform/scene/Time.h"
#include "platform/ui/WorldText.h"

static const Register<AnimatedTextureUV> registerAnimatedTextureUV;
static const Register<RandomGlowScript> registerRandomGlowScript;

// ---- Films ----

void AnimatedTextureUV::Describe(Description<AnimatedTextureUV>& film) {
    using A = AnimatedTextureUV;
    film.Fields<&A::picture, &A::isRelief, &A::uvAnimationTileX, &A::uvAnimationTileY, &A::framesPerSecond>();
}

void AnimatedTextureUV::OnStart() {
    MeshRenderer* const renderer = object.Get<MeshRenderer>();
    if (!renderer || renderer->parts.empty()) throw std::runtime_error("a film needs a mesh to be shown on");
    screen = renderer->OwnMaterial(renderer->parts.front().material->name);
    screen->textureScale = {1 / float(uvAnimationTileX), 1 / float(uvAnimationTileY)};
    // Relief replaces only the normal map; the material keeps its own colour and glow.
    if (isRelief) return void(screen->normalMap = picture);
    screen->colorMap = nullptr;
    // Black takes away the lit colour, so the picture shows by its glow alone, whatever light
    // falls on it.
    screen->color = Color::Black;
    screen->glowMap = picture;
    screen->glow = Color::White;
}

void AnimatedTextureUV::OnFrame() {
    const int frames = uvAnimationTileX * uvAnimationTileY;
    // The remainder is taken before the cut to a whole number, so the index stays within the sheet
    // however long the game runs. At 3 s and 10 pictures a second, 30 leaves 6 of 24: column 6,
    // row 0, offset 0.25. Films of equal speed and length run in step, as they share the game's
    // clock.
    const int index = int(std::fmod(Time::Now() * framesPerSecond, double(frames)));
    screen->textureOffset = {float(index % uvAnimationTileX) * screen->textureScale.x,
                             float(index / uvAnimationTileX) * screen->textureScale.y};
}

// ---- Tubes ----

void RandomGlowScript::Describe(Description<RandomGlowScript>& sign) {
    sign.Fields<&RandomGlowScript::Random1, &RandomGlowScript::Random2, &RandomGlowScript::WaitTime>();
}

void RandomGlowScript::OnStart() {
    words = object.Get<WorldLabel>();
    // Every share is taken of this colour; taken of the present one, the light would fade further
    // each time.
    lit = words->color;
    StartRoutine(Flicker());
}

Routine RandomGlowScript::Flicker() {
    constexpr float dim = 0.12f; // of its light
    const auto shine = [this](float share) {
        words->color = Color(lit.r * share, lit.g * share, lit.b * share, lit.a);
    };
    // A random start keeps several signs from failing together.
    co_await Seconds(AmbientDice::Between(0, WaitTime));
    while (true) {
        shine(dim);
        // Whole tenths: a draw of 4.6 gives 0.4 s of darkness.
        co_await Seconds(0.1f * std::floor(AmbientDice::Between(float(Random1), float(Random2))));
        // A quarter of a second in all. The last share has to be 1, as the sign keeps it until it
        // next fails.
        for (const float share : {0.8f, dim, 1.1f, 0.4f, 1.0f}) {
            shine(share);
            co_await Seconds(0.05f);
        }
        co_await Seconds(WaitTime * AmbientDice::Between(0.5f, 1.5f));
    }
}
