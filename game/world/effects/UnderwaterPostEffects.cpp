/*
 * Tints the main camera's view while it is lower than this object and hangs swaying beams of light
 * before it. OnFrame compares the heights and hands Dive the camera or null. Dive swaps fog, light
 * and clear mode and keeps the old values in above and usualClear, and AddTo draws only while
 * below names a camera.
 */
#include "game/world/effects/UnderwaterPostEffects.h"

#include "game/cars/cameras/MiniMap.h"
#include "platform/render/Sky.h"
#include "platform/scene/Time.h"

static const Register<UnderwaterPostEffects> registerUnderwaterPostEffects;

void UnderwaterPostEffects::Describe(Description<UnderwaterPostEffects>& water) {
    using W = UnderwaterPostEffects;
    water.Fields<&W::FogColor, &W::FogDensity, &W::SunShuftsIntensity, &W::SunShaftTargetPosition>();
}

void UnderwaterPostEffects::OnFrame() {
    Camera* const eye = Camera::Main();
    Dive(eye && eye->object.Position().y < object.Position().y ? eye : nullptr);
}

void UnderwaterPostEffects::Dive(Camera* eye) {
    // Only a change goes on, so a camera that stays below is not saved again with its tint.
    if (eye == below.Get()) return;
    if (!sky) sky = Object::FindFirst<Sky>();
    if (!sky) return;
    if (below) { // comes up first, also when another camera goes on below
        below->clear = usualClear;
        sky->daylight = above;
        if (MiniMap* const map = Object::FindFirst<MiniMap>()) map->DrawAnew(); // it may be a picture from down here
    }
    below = eye;
    if (!eye) return;
    usualClear = std::exchange(eye->clear, Camera::Clear::Color);
    eye->background = FogColor;
    // Read after the block above has given the sky its old light back, or the tint would be kept
    // as the usual light.
    above = sky->daylight;
    Daylight& water = sky->daylight;
    water.fogColor = water.sunColor = water.groundColor = FogColor;
    water.fogDensity = FogDensity;
    water.fogThinning = 0;
}

/// They sway as the waves above do.
void UnderwaterPostEffects::AddTo(DrawList& list) {
    static const TexturePtr glow = FindTexture("effects/glow");
    if (!below) return;
    constexpr int beams = 9;
    constexpr float length = 16; // metres
    const Object& eye = below->object;
    LooseBatch& light = list.AddLoose(glow, object.layer, LooseBatch::Kind::Light);
    const Color sunlight = Lerp(FogColor, Color::White, 0.4f);
    const Vector3 source = eye.ToWorld(SunShaftTargetPosition);
    for (int beam = 0; beam < beams; ++beam) {
        const float wave = std::sin(float(Time::Now()) * (0.5f + 0.07f * float(beam)) + 2.4f * float(beam));
        // Nine beams stand at -4 to 4 times 0.28, so from -1.12 to 1.12, and sway by up to 0.1.
        const float aside = float(beam - beams / 2) * 0.28f + 0.1f * wave;
        const Vector3 way = (eye.Right() * aside - Vector3::Up) * length;
        const Vector3 width = eye.Right() * (0.7f + 0.25f * wave);
        const Color color = Lerp(Color::Black, sunlight, SunShuftsIntensity * (0.3f + 0.1f * wave));
        // From 8 m above the source to 16 m below it, three times as wide at the foot.
        light.AddQuad({{source - way * 0.5f - width, {0, 0}, color},
                       {source - way * 0.5f + width, {1, 0}, color},
                       {source + way + width * 3, {1, 1}, color},
                       {source + way - width * 3, {0, 1}, color}});
    }
}
