#pragma once

#include "game/world/breaking/Restock.h"

/// Goes off at a time and pushes every body around it, for as long as it lasts. What stands behind a wall is hit only
/// by what the other walls throw back.
class Exploder : public Component {
public:
    float explosionTime = 0;          // game time at which it goes off; at once when that has passed
    float randomizeExplosionTime = 0; // up to so many seconds later
    float radius = 15;                // metres
    float power = 1;
    int probeCount = 150;         // rays a physics step
    float explodeDuration = 0.5f; // seconds
    bool exploded = false;

    static void Describe(Description<Exploder>& exploder);
    void OnStart() override;
    void OnPhysicsStep() override;

private:
    Routine explode();
    void shootFromCurrentPosition();

    float force = 0; // newtons, of all rays together
};

/// Does something when the Exploder of its object goes off.
class ExploderComponent : public Component {
public:
    virtual void onExplosionStarted(const Exploder& exploder) = 0;
};

/// A flash that fades while the explosion lasts.
class LightComponent : public ExploderComponent {
public:
    std::string lightning; // a template with a light
    float radius = 0;      // metres that it reaches; 0: as far as the explosion

    static void Describe(Description<LightComponent>& light);
    void onExplosionStarted(const Exploder& exploder) override;

private:
    Routine lightUp(float seconds);
};

/// Fire and smoke, which go with this component.
class ParticleComponent : public ExploderComponent {
public:
    std::string explosionEffectsContainer; // a template with particle systems
    float scale = 1, playbackSpeed = 1;

    static void Describe(Description<ParticleComponent>& particles);
    void onExplosionStarted(const Exploder& exploder) override;
    void OnDestroy() override;

private:
    Ref<Object> container;
};

/// Two cars that meet fly apart, the harder the faster this one was.
class CarExploder : public Breakable {
public:
    struct CarExploderRange {
        float speed = 0; // m/s, up to which this counts
        std::string explosionEffect;
        float force = 0;        // impulse on the other car
        float destroyAfter = 1; // seconds; until then it doesn't happen again

        static void Describe(Description<CarExploderRange>& range);
    };
    std::vector<CarExploderRange> ranges; // slowest first; whoever is faster than all gets the last

    static void Describe(Description<CarExploder>& exploder);
    void OnContactEnter(const Contact& contact) override;

    bool IsWhole() const override { return !hasExploded; }
    void Break() override;
    void Vanish() override { hasExploded = true; } // the wreck stays

private:
    const CarExploderRange& Explode(const Vector3& place);

    Ref<Object> effect_instance;
    bool hasExploded = false;
};
