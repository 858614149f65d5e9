#pragma once

#include "platform/render/Visible.h"

/// Light that lamps throw on flat ground: below its own object, or below each lamp of the level.
class LightPools : public Visible {
public:
    std::string lamps; // how the names of the level's lamps begin; empty for the object's own place
    Vector3 below;     // the pool's middle, as seen from a lamp's foot
    Vector2 size{12, 12};
    Color color{1, 0.8f, 0.5f};

    static void Describe(Description<LightPools>& light);
    void OnStart() override { Gather(); }
    void Gather(); // again when lamps have fallen, or stand again
    void AddTo(DrawList& list) override;

private:
    LooseBatch light;
};
