#include "game/world/effects/UnderwaterPostEffects.h"

#include "platform/render/Camera.h"
#include "platform/render/Sky.h"

static const Register<UnderwaterPostEffects> registerUnderwaterPostEffects;

void UnderwaterPostEffects::Describe(Description<UnderwaterPostEffects>& water) {
    water.Fields<&UnderwaterPostEffects::FogColor, &UnderwaterPostEffects::FogDensity>();
}

void UnderwaterPostEffects::OnFrame() {
    const Camera* const eye = Camera::Main();
    Dive(eye && eye->object.Position().y < object.Position().y);
}

void UnderwaterPostEffects::Dive(bool below) {
    if (below == isBelow) return;
    if (!sky) sky = Object::FindFirst<Sky>();
    if (!sky) return;
    isBelow = below;
    Daylight& air = sky->daylight;
    if (below) fogAbove = air.fogColor, densityAbove = air.fogDensity;
    air.fogColor = below ? FogColor : fogAbove;
    air.fogDensity = below ? FogDensity : densityAbove;
}
