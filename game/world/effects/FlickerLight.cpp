/*
 * Makes a lamp flicker by chasing random aims. OnStart keeps the strength and reach that the light
 * was given; OnLateFrame picks new aims every lampSpeed seconds and moves the light part of the
 * way to them in each frame. Without a LightCone it does nothing.
 */
#include "game/world/effects/FlickerLight.h"

#include "platform/render/LightCone.h"
#include "platform/scene/Time.h"

static const Register<FlickerLight> registerFlickerLight;

void FlickerLight::Describe(Description<FlickerLight>& light) {
    using F = FlickerLight;
    light.Fields<&F::lampSpeed, &F::minIntens, &F::maxIntens, &F::minRange, &F::maxRange, &F::intens_Speed,
                 &F::range_Speed, &F::col_Speed, &F::col_Blend1, &F::col_Blend2>();
}

void FlickerLight::OnStart() {
    light = object.Get<LightCone>();
    if (!light) return;
    usualStrength = light->strength;
    usualReach = light->reach;
    refCol = light->color;
}

void FlickerLight::OnLateFrame() {
    if (!light) return;
    if (Time::Now() >= nextAim) {
        nextAim = Time::Now() + lampSpeed;
        // Taken from the usual values, not the present ones, so the light never drifts away over
        // time.
        randomIntens = usualStrength * AmbientDice::Between(minIntens, maxIntens);
        randomRange = usualReach * AmbientDice::Between(minRange, maxRange);
        refCol = Lerp(col_Blend1, col_Blend2, AmbientDice::Between(0, 1));
    }
    // Eases the step, so that short frames move the light less than in proportion: at a speed of 9
    // and 60 frames a second, 0.15 becomes about 0.06 of the way that is left. The colour below
    // goes without this.
    const auto share = [](float speed) {
        const float a = Clamp01(Time::Delta() * speed);
        return a * a * (3 - 2 * a);
    };
    light->strength = Lerp(light->strength, randomIntens, share(intens_Speed));
    light->reach = Lerp(light->reach, randomRange, share(range_Speed));
    light->color = Lerp(light->color, refCol, Clamp01(Time::Delta() * col_Speed));
}
