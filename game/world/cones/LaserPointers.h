#pragma once

#include "platform/render/Visible.h"

/// Beams that come from far and high on all sides and meet where the player should look, whichever way he drives: at
/// the cone, and for a while at his own car when he has done a trick. Then they come from above the cone, so that he
/// still knows where to go. Where there are no cones, there are no beams.
class LaserPointers : public Visible {
public:
    int count = 6;
    float distance = 220, height = 24; // from the eye to where they come from, metres
    Color color;
    float width = 0.12f; // of a beam, metres
    float turning = 5;   // how fast they swing to a new target, per second

    const Object* Target() const { return target.Get(); } // null: they are dark

    static void Describe(Description<LaserPointers>& lasers);
    void OnStart() override { glow = FindTexture("effects/glow"); }
    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    void AddLaser(DrawList& list, const Vector3& from, const Vector3& eye, float brightness) const;

    Ref<Object> target, cone;
    Vector3 aim; // the point where the beams end now
    TexturePtr glow;
};
