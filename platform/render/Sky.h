#pragma once

#include "platform/render/Visible.h"

/// Sun, sky and air of a level.
class Sky : public Visible {
public:
    Daylight daylight;
    std::string polishedFloor; // its material; at the object's height it mirrors the world

    static void Describe(Description<Sky>& sky) { sky.Fields<&Sky::daylight, &Sky::polishedFloor>(); }

    void AddTo(DrawList& list) override;
};
