#pragma once

#include "platform/render/DrawList.h"

#include <span>

/// How a beam of light looks at a point on its way.
struct BeamStop {
    float share; // of the way, 0 to 1
    float width; // metres
    float strength;
};

/// Adds a beam between two places that turns its broad side to the eye. The picture is a round glow.
void AddBeam(LooseBatch& batch, const Vector3& eye, const Vector3& from, const Vector3& to, const Color& color,
             std::span<const BeamStop> stops);
