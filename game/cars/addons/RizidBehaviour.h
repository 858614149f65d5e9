#pragma once

#include "game/cars/physics/CarControl.h"

#include <array>

class WorldLabel;

/// Drifts at the pull of the handbrake, for who likes it simple: the rear tyres let go, the car is pushed to where its
/// front wheels point and never spins, and it grips again when the driver lets go or the car runs straight. Letters
/// above it count the slide. A player switches it on in his settings.
class RizidBehaviour : public Component {
public:
    float skidPushForce = 0.1f;         // m/s in each frame while it is slower than before the slide
    float skidSteerFactor = 1;          // share of the front wheels' angle
    float centerOfMassMoveRange = 0.5f; // metres back while it slides, so that the front turns in at once
    float timeScale = 1;                // of the game, whatever else wants to change it

    bool tractionLosed = false;
    float losedElapsed = 0; // seconds since the slide began
    float score = 0;        // of the latest slide

    static constexpr int callOrder = 5; // after who drives
    static void Describe(Description<RizidBehaviour>& assist);
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void BeginAnew();
    bool DrivesAhead() const;
    float Along() const; // its own way: the cosine between where it points and where it goes
    void LoseTraction();
    void RegainTraction();
    void Slide();
    void Loosen(CarTuning& tuning);
    void MoveCenterOfMass(float back);
    void ShowScore();

    Ref<CarControl> car;
    std::array<Ref<WorldLabel>, 2> overlay; // "Drifting", and the score below it
    Vector3 restingPlace, skidForceVector;
    float speedBefore = 0; // the slide, m/s
};
