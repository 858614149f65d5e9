#include "game/world/breaking/Breakables.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/Playing.h"
#include "game/core/scene/SceneBehaviours.h"
#include "game/session/Tricks.h"
#include "platform/base/Random.h"

static const Register<CollidableFXObject> registerCollidableFXObject;
static const Register<HatTrigger> registerHatTrigger;

// ---- Bulbs ----

void CollidableFXObject::Describe(Description<CollidableFXObject>& bulb) {
    bulb.Fields<&CollidableFXObject::CollisionEffect, &CollidableFXObject::EffectLifeTime>();
}

/// The first bulb of a run shows its effect once, out of sight and earshot, so that it is loaded when it is needed.
void CollidableFXObject::OnStart() {
    if (std::exchange(dummyCreated, true)) return;
    const Random::Aside aside;
    ShowEffect(Pose({0, -1000, 0}));
}

void CollidableFXObject::ShowEffect(const Pose& place) const {
    Object* const effect = CollisionEffect.empty() ? nullptr : Object::Spawn(CollisionEffect, place);
    if (effect) effect->Add<DestroyAfter>().sec = EffectLifeTime;
}

// A loose thing that rolls through it makes it flash, but only a car breaks it.
void CollidableFXObject::OnTriggerEnter(Collider& other) {
    if (isBroken || other.isTrigger || Playing::Now().speed < 0) return; // a replay runs back through it
    const NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    if (!car) return ShowEffect(object.WorldPose());
    if (IsUpToLog()) return;
    if (Tricks::instance && car->IsMine && !car->IsAI) Tricks::instance->HitBulb();
    Break();
}

void CollidableFXObject::Break() {
    ShowEffect(object.WorldPose());
    isBroken = true;
    object.Destroy();
}

// ---- Hats ----

void HatTrigger::OnStart() { SnowManBase = object.Parent() ? object.Parent()->FindChild("SnowManBase") : nullptr; }

void HatTrigger::OnContactEnter(const Contact& contact) {
    if (!SnowManBase || !Tricks::instance) return;
    Debug::Log("Hat collided with ", contact.otherObject.name);
    NetworkRigidbody* const car = contact.otherObject.Get<NetworkRigidbody>();
    if (!car || car != Playing::Now().rigidPlayer.Get()) return;
    Tricks::instance->hitHat(*car);
    SnowManBase = nullptr;
}
