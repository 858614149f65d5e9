#pragma once

#include "game/world/effects/Ambience.h"

class ParticleSystem;

/// While it is on, rockets rise one after the other where the player looks and burst into stars, which its object's
/// ParticleSystem shows.
class Fireworks : public Component {
public:
    float distance = 60; // metres, more or less
    float height = 16;   // metres over the object, where they burst
    float rest = 0.22f;  // seconds between two
    std::vector<Color> colors;
    SoundPtr bang;

    static void Describe(Description<Fireworks>& fireworks);
    void OnStart() override;
    void OnFrame() override;

private:
    struct Rocket {
        Vector3 place, velocity;
        float fuse; // seconds left
        Color color;
    };
    void Launch();
    void Burst(const Rocket& rocket);

    Ref<ParticleSystem> stars;
    std::vector<Rocket> rockets;
    float untilNext = 0; // seconds
};
