#pragma once

#include "platform/scene/Only.h"

struct Mesh;

/// The puddles of a level. It sits on the object that shows them.
class Puddles : public Component {
public:
    /// Whether something that touches the ground there stands in one.
    static bool IsAt(const Vector3& point);

    static void Describe(Description<Puddles>&) {}
    void OnStart() override;

private:
    static inline Only<Puddles> ofLevel;
    std::shared_ptr<Mesh> water; // in the world
};
