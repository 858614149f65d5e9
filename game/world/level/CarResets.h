#pragma once

#include "platform/scene/Object.h"

class CarControl;

/// The middle of a level that is the inside of a drum: all things fall away from its axis, which runs along its object's
/// forward, and the light comes from there. The level's parameters say "Interstellar".
class Gravitron : public Component {
public:
    static void Describe(Description<Gravitron>&) {}
    void OnStart() override;
    void OnLateFrame() override;
    void OnDestroy() override;
};

/// Puts its car back on its wheels when it has come to lie on its side or roof, or leans on something and can't get
/// away, and whenever it hears "ResetCarNew". One that is stuck goes back some metres on the way that it came, and so does
/// one that has left the level and falls. One that pushes against something and steers gets away by itself.
class GravityPull : public Component {
public:
    void ResetCarNew();
    bool IsStuck(float seconds) const { return stuckFor > seconds; } // stands so long at full throttle

    static void Describe(Description<GravityPull>& pull) { pull.Messages<&GravityPull::ResetCarNew>(); }
    void OnStart() override;
    void OnPhysicsStep() override;
    void OnContactStay(const Contact& contact) override;

private:
    void GetAway() { stuckFor = 0; }
    void KeepWay(const CarControl& car);
    void TurnAway(CarControl& car);
    void FaceCone();
    bool HasFallenOut() const;
    void GoBack();

    bool isHeld = false;                           // from below, by more than its wheels
    float leansFor = 0, slidFor = 0, stuckFor = 0; // seconds; slid on its roof or side
    float turnsAwayFor = 0;                        // the same, left of it
    float restsFor = 0;                            // without throttle
    std::vector<Pose> way;                         // where it has driven lately
};

/// The outer edge of a level: a car that touches it stands still on its wheels, a little higher.
class OuterAreaTrigger : public Component {
public:
    float pushupDistance = 2; // metres

    static void Describe(Description<OuterAreaTrigger>& edge) { edge.Fields<&OuterAreaTrigger::pushupDistance>(); }
    void OnContactEnter(const Contact& contact) override;
};
