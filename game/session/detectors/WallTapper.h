#pragma once

#include "game/cars/physics/CarControl.h"

class ChangeColorOnHit;

/// Times how long a fast car passes so close to a wall that the sensor pads at its sides reach it. Whoever touches the
/// wall has to come back for the next one.
class WallTapper : public Component {
public:
    float minSpeed = 50;     // m/s
    float timeOffset = 0.1f; // seconds of each pass that don't count

    float currentTime = 0; // seconds of the pass so far, as far as they count

    /// The pads are off at first, since in cars that nobody watches they would cost physics for nothing.
    void SwitchPadsOn();

    void RegisterHit(ChangeColorOnHit& pad);
    void UnRegisterHit(ChangeColorOnHit& pad);

    static void Describe(Description<WallTapper>& tapper);
    void OnStart() override;
    void OnFrame() override;
    void OnContactEnter(const Contact&) override { walltaps.clear(); }

private:
    Ref<CarControl> car;
    std::vector<Ref<ChangeColorOnHit>> walltaps; // pads that reach a wall
    float elapsed = 0;
};

/// A sensor pad of a car, beside a trigger collider: tells the WallTapper above when a wall comes into it and leaves
/// it, and the driver by a lamp, which is green until then and red meanwhile.
class ChangeColorOnHit : public Component {
public:
    Ref<Object> lamp; // on the dashboard

    static void Describe(Description<ChangeColorOnHit>& pad) { pad.Fields<&ChangeColorOnHit::lamp>(); }
    void OnStart() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    void Shine(const Color& color) const;

    Ref<WallTapper> wallTapper;
};
