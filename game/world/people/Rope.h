#pragma once

#include "platform/render/Visible.h"

/// Hangs from its object and swings. Who is on foot and jumps for its end holds on to it.
class Rope : public Visible {
public:
    float length = 4; // metres

    Vector3 End() const { return end; }
    Vector3 Velocity() const { return velocity; } // of the end, in m/s
    void Push(const Vector3& change) { velocity += change; }

    static void Describe(Description<Rope>& rope) { rope.Fields<&Rope::length>(); }
    void OnStart() override { end = object.Position() - Vector3::Up * length; }
    void OnPhysicsStep() override;
    void AddTo(DrawList& list) override;

private:
    Vector3 end, velocity;
};
