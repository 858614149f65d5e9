#pragma once

#include "game/cars/physics/CarControl.h"
#include "platform/audio/Audio.h"

class ParticleSystem;

/// Lights the road behind a car's rear wheels, for a while after each "FireToggle": the prize of who slides to a cone.
class FlameCreator : public Component {
public:
    float fireTime = 10;       // seconds
    float creationDist = 0.2f; // metres between two flames

    SoundPtr ignite;  // at each one
    Ref<Object> fire; // there while it burns: what one hears of it, and its shine

    float left = 0; // seconds for which it still burns

    void FireToggle(); // on all players' machines
    void Ignite();
    void Extinguish() { left = 0; }
    void Clear(); // nothing burns behind it any more
    bool IsOnFire() const { return left > 0; }

    static void Describe(Description<FlameCreator>& fire);
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    struct Track {
        Vector3 last;
        bool hasBegun = false;
    };
    void Burn(const CarWheel& wheel, Track& track);
    void Light(const Vector3& place);

    Ref<ParticleSystem> flames; // stays where it burns while the car drives on
    std::array<Track, 2> tracks;
    int lit = 0; // flames
};
