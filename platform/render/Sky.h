#pragma once

#include "platform/render/Visible.h"

/// Sun, sky and air of a level.
class Sky : public Visible {
public:
    Daylight daylight;
    bool hasPolishedFloor = false; // one at the object's height mirrors the world

    static void Describe(Description<Sky>& sky) { sky.Fields<&Sky::daylight, &Sky::hasPolishedFloor>(); }

    void AddTo(DrawList& list) override;
};
