/*
 * Swings a weight on a line of fixed length: each physics step moves the end by its velocity, then
 * puts it back at that length from the object, and drawing spans a beam between the two.
 */
#include "game/world/people/Rope.h"

#include "platform/physics/Gravity.h"
#include "platform/render/Camera.h"
#include "platform/render/LightBeam.h"

static const Register<Rope> registerRope;

void Rope::OnPhysicsStep() {
    constexpr float lost = 0.15f; // share of its speed a second
    velocity = (velocity + Gravity::At(end) * Time::PhysicsStep) * (1 - lost * Time::PhysicsStep);
    const Vector3 top = object.Position(), way = (end + velocity * Time::PhysicsStep - top).Normalized();
    end = top + way * length;
    // Speed along the rope goes, inwards as well as outwards; what is left swings.
    velocity -= way * Dot(velocity, way); // it doesn't stretch
}

void Rope::AddTo(DrawList& list) {
    constexpr float thick = 0.06f; // metres
    const Camera* const eye = Camera::Main();
    if (!eye) return;
    static const TexturePtr plain = Texture::OneColor(Color::White);
    const BeamStop stops[] = {{0, thick, 1}, {1, thick, 1}};
    AddBeam(list.AddLoose(plain, object.layer), eye->object.Position(), object.Position(), end,
            Color(0.5f, 0.4f, 0.25f), stops);
}
