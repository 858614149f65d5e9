#pragma once

#include "platform/render/Visible.h"

/// A light high above the edge of a trial's field, whose beam shows the player where to go, whichever way he looks: to the
/// cone, and for a while to his own car when he has done a trick.
class LaserPointer : public Visible {
public:
    Vector3 place; // from the middle of where cones appear, metres
    Color color;
    float width = 0.12f; // of the beam, metres
    float turning = 5;   // how fast it swings to a new target, per second

    static void Describe(Description<LaserPointer>& laser);
    void OnStart() override;
    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    Ref<Object> target; // none: it is dark
    Vector3 aim;        // the point where its beam ends now
    TexturePtr glow;
};
