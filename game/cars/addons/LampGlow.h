#pragma once

#include "platform/render/Visible.h"

/// The glare of lamps that are on. Belongs on the part of a car that glows: one mesh for all lamps of a kind.
class LampGlow : public Visible {
public:
    Color color;
    float size = 0.8f; // metres

    static void Describe(Description<LampGlow>& glow);
    void OnStart() override;
    void AddTo(DrawList& list) override;

private:
    void FindLamps();

    TexturePtr picture;
    std::vector<Vector3> lamps; // where they are, in the object's own space
    unsigned shape = 0;         // of the mesh that they were found on: dents move them
};
