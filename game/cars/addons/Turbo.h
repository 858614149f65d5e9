#pragma once

#include "game/cars/addons/CarSound.h"

class ParticleSystem;
struct Material;

/// What a hard-worked engine lets off: the turbo sighs when the driver lifts his foot, and the exhaust spits flames
/// with a bang when a gear goes in, and crackles when the throttle closes. While the engine burns nitrous oxide the
/// flames don't end. After a while of hard work the pipes glow inside.
class Turbo : public Component {
public:
    SoundPtr sigh, bang, pop;
    int TurboVelocity = 15; // m/s; it sighs from 5 above that on, and where the car stands
    float bangChance = 0.5f;
    float crackle = 0; // seconds for which it pops when the throttle closes at high revs

    float ExhaustTempreture = 0; // for how many seconds flames still burn
    void SetHeat(float heat);    // up to 5

    static void Describe(Description<Turbo>& turbo);
    void OnStart() override;
    void OnFrame() override;

private:
    void CoolDown();
    void Crackle();
    void BurnFlames();
    void GlowPipes();

    Ref<CarControl> car;
    Ref<CarSound> sound;
    Ref<ParticleSystem> flames, nosFlames; // the second ones while nitrous burns
    std::vector<Ref<Object>> pipes;
    std::shared_ptr<Material> insideOfPipes;
    float puffs = 0;     // of the flames that are due
    float warmth = 0;    // of the pipes, 0 to 1
    float pressure = 0;  // 0 to 1
    float crackling = 0; // seconds left
    int lastGear = 0;
};
