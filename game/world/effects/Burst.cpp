/*
 * Throws the meshes of an object apart and lets them fall, bounce and shrink. OnEnable starts
 * afresh: it finds the ground, gives each mesh a velocity and a spin, and emits the particles;
 * OnFrame then adds to the age and moves the pieces through Fly. The upward direction and the
 * height of the ground are taken once, at the start, so all pieces land on one flat plane.
 */
#include "game/world/effects/Burst.h"

#include "platform/base/Random.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/Physics.h"
#include "platform/render/MeshRenderer.h"
#include "platform/render/ParticleSystem.h"

static const Register<Burst> registerBurst;

void Burst::Describe(Description<Burst>& burst) {
    burst.Fields<&Burst::speed, &Burst::rise, &Burst::life, &Burst::particles>();
}

void Burst::OnEnable() {
    up = Gravity::UpAt(object.Position());
    const Vector3 middle = object.Position() + up * 0.5f;
    const auto below = Physics::Raycast(middle, -up, 20, {.layers = AllGround()});
    // A height along up, not a point. If the ray meets nothing within 20 m, the object's own place
    // counts as the ground.
    ground = Dot(below ? below->point : object.Position(), up);
    age = 0;
    pieces.clear();
    for (MeshRenderer* const mesh : object.GetAllInChildren<MeshRenderer>()) {
        const Vector3 away = (mesh->object.Position() - middle).Normalized() + Random::InSphere() * 0.5f;
        pieces.push_back({mesh->object, away * speed + up * rise, Random::InSphere(), Random::Between(200, 900)});
    }
    ParticleSystem* const system = object.Get<ParticleSystem>();
    for (int i = 0; system && i < particles; ++i)
        system->Emit(middle, Random::InSphere() * speed + up * Random::Between(0, rise));
}

void Burst::OnFrame() {
    age += Time::Delta();
    for (Piece& piece : pieces)
        if (piece.object) Fly(piece);
}

void Burst::Fly(Piece& piece) const {
    constexpr float bounce = 0.4f, shrinking = 0.4f; // shares of the speed and of the life
    piece.velocity += Gravity::At(piece.object->Position()) * Time::Delta();
    Vector3 place = piece.object->Position() + piece.velocity * Time::Delta();
    const float depth = ground + 0.05f - Dot(place, up), falling = -Dot(piece.velocity, up);
    // A piece that already rises is left alone, or it would be turned back down. One that falls at
    // 5 m/s gets 10 m/s upwards added, which makes 5 up, and keeps 2 of them; its sideways speed
    // drops to 0.4 as well.
    if (depth > 0 && falling > 0) {
        place += up * depth;
        piece.velocity = (piece.velocity + up * (2 * falling)) * bounce;
        piece.spin *= bounce;
    }
    piece.object->SetPosition(place);
    piece.object->Turn(piece.spin * Time::Delta(), piece.axis);
    // With a life of 1.5 s a piece keeps its full size for 0.9 s, has half of it at 1.2 s and none
    // at 1.5 s.
    piece.object->SetLocalScale(Vector3::One * Clamp01((1 - age / life) / shrinking));
}
