/*
 * Scrolls the texture of its mesh's first material sideways, with an offset taken from the clock.
 */
#include "game/world/level/WaterMovement.h"

#include "platform/render/MeshRenderer.h"
#include "platform/scene/Time.h"

static const Register<WaterMovement> registerWaterMovement;

void WaterMovement::OnStart() {
    MeshRenderer* const surface = object.Get<MeshRenderer>();
    if (!surface || surface->parts.empty()) throw std::runtime_error("moving water needs a mesh");
    water = surface->OwnMaterial(surface->parts.front().material->name);
}

// At speed 0.1, 25 seconds give 2.5, of which 0.5 remains.
void WaterMovement::OnFrame() { water->textureOffset.x = float(std::fmod(Time::Now() * speed, 1.0)); }
