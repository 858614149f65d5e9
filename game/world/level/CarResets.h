#pragma once

#include "platform/scene/Object.h"

/// The middle of a level that is the inside of a ring: whatever is above it falls up.
class Gravitron : public Component {
public:
    static void Describe(Description<Gravitron>&) {}
};

/// Puts its car back on its wheels when it has come to lie on its side or roof, or leans on something and can't get
/// away, and whenever it hears "ResetCarNew". In a ring it also pulls the car to the ground.
class GravityPull : public Component {
public:
    float gravity = 9.8f; // m/s², in a ring

    void ResetCarNew();

    static void Describe(Description<GravityPull>& pull);
    void OnStart() override;
    void OnPhysicsStep() override;

private:
    bool FallsUp() const;

    bool isInRing = false;
    Ref<Gravitron> gravitron; // that of the level
    float leansFor = 0;       // seconds
};

/// The outer edge of a level: a car that touches it stands still on its wheels, a little higher.
class OuterAreaTrigger : public Component {
public:
    float pushupDistance = 2; // metres

    static void Describe(Description<OuterAreaTrigger>& edge) { edge.Fields<&OuterAreaTrigger::pushupDistance>(); }
    void OnContactEnter(const Contact& contact) override;
};
