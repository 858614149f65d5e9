#pragma once

#include "platform/scene/Object.h"

class CarControl;

/// The middle of a level that is the inside of a ring: whatever is above it falls up.
class Gravitron : public Component {
public:
    static void Describe(Description<Gravitron>&) {}
};

/// Puts its car back on its wheels when it has come to lie on its side or roof, or leans on something and can't get
/// away, and whenever it hears "ResetCarNew". One that is stuck goes back some metres on the way that it came. In a ring
/// it also pulls the car to the ground.
class GravityPull : public Component {
public:
    float gravity = 9.8f; // m/s², in a ring

    void ResetCarNew();
    bool IsStuck(float seconds) const { return stuckFor > seconds; } // stands so long at full throttle

    static void Describe(Description<GravityPull>& pull);
    void OnStart() override;
    void OnPhysicsStep() override;

private:
    bool FallsUp() const;
    void SetOnWheels(CarControl& car) const;
    void KeepWay(const CarControl& car);

    bool isInRing = false;
    Ref<Gravitron> gravitron;         // that of the level
    float leansFor = 0, stuckFor = 0; // seconds
    std::vector<Pose> way;            // where it has driven lately
};

/// The outer edge of a level: a car that touches it stands still on its wheels, a little higher.
class OuterAreaTrigger : public Component {
public:
    float pushupDistance = 2; // metres

    static void Describe(Description<OuterAreaTrigger>& edge) { edge.Fields<&OuterAreaTrigger::pushupDistance>(); }
    void OnContactEnter(const Contact& contact) override;
};
