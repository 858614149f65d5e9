#pragma once

#include "game/cars/physics/CarControl.h"
#include "platform/render/MeshRenderer.h"

class CarVisuals;
struct RoomPlayer;

/// Bursts a car's tyres that are worn off: the bare rim sinks, holds badly, throws sparks where it slides and begins to
/// glow. A tyre that is healthy again is back at once.
class CarTyrePuncher : public Component {
public:
    float rimRadius = 0.82f;  // share of the wheel's
    float springShare = 0.6f; // what is left of the spring's strength
    float rizid = 80;         // ForwardWheelFriction.rizid of a car on a bare rim

    void carPuncher(int wheelIndex); // FL, FR, RL, RR
    void Mend(int wheelIndex);       // a burst one
    void Reset();                    // puts on four new tyres
    void ResetCarNew() { Reset(); }  // with the car's other repairs

    int BurstTyres() const;
    bool CanSmoke() const; // until the tyres have burst that the engine spins

    static void Describe(Description<CarTyrePuncher>& puncher);
    void OnStart() override;
    void OnFrame() override;

private:
    struct Wheel {
        Ref<CarWheel> wheel;
        bool isBurst = false;
        float radius = 0, spring = 0; // of the whole tyre
        float heat = 0;               // of the rim, 0 to 1
        std::vector<MeshPtr> tyre;    // the shapes of its parts, taken off
    };
    void TellNewcomer(RoomPlayer& player);
    void Loosen(CarTuning& tuning);
    MeshRenderer* RendererOf(int index) const;
    void TakeOffTyre(int index);
    void PutOnTyre(int index);
    void HeatRim(int index);

    Ref<CarControl> car;
    Ref<CarVisuals> visuals;
    std::array<Wheel, 4> wheels;
};
