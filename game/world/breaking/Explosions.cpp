/*
 * Pushes bodies about with rays shot at random, shows the light and particles that go with it, and
 * throws cars apart when they meet. An Exploder waits for its time in the physics step, then calls
 * the enabled ExploderComponents of its own object and shoots its rays step after step.
 * CarExploder needs no Exploder: a contact, or Break, leads to Explode, which chooses a range by
 * speed. The effect it spawns is also a lock, for no contact counts while it is there.
 */
#include "game/world/breaking/Explosions.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/cameras/LookAtTheTarget.h"
#include "game/core/Playing.h"
#include "game/core/scene/SceneBehaviours.h"
#include "platform/base/Random.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/LightCone.h"
#include "platform/render/ParticleSystem.h"

static const Register<Exploder> registerExploder;
static const Register<LightComponent> registerLightComponent;
static const Register<ParticleComponent> registerParticleComponent;
static const Register<CarExploder> registerCarExploder;

// ---- The push ----

void Exploder::Describe(Description<Exploder>& exploder) {
    using E = Exploder;
    exploder.Fields<&E::explosionTime, &E::randomizeExplosionTime, &E::radius, &E::power, &E::probeCount,
                    &E::explodeDuration>();
}

void Exploder::OnStart() {
    force = power * 500'000;
    // A time that has passed is moved up to now, because explode() counts its duration from it.
    // Left at 0 in the 40th second, the loop would see 40 > 0.5 and shoot no ray.
    explosionTime = std::max(explosionTime, float(Time::Now()));
    if (randomizeExplosionTime > 0.01f) explosionTime += Random::Between(0, randomizeExplosionTime);
}

void Exploder::OnPhysicsStep() {
    if (Time::Now() > explosionTime && !std::exchange(exploded, true)) StartRoutine(explode());
}

Routine Exploder::explode() {
    // GetAllInChildren also finds those of children, which are left out here. The list is a copy,
    // since what is called may spawn further children.
    for (const auto& component : std::vector(object.GetAllInChildren<ExploderComponent>()))
        if (&component->object == &object && component->IsEnabled()) component->onExplosionStarted(*this);
    while (Time::Now() - explosionTime < explodeDuration) {
        for (int i = 0; i < probeCount; ++i) shootFromCurrentPosition();
        co_await PhysicsStep();
    }
}

static Vector3 AnyDirection() {
    const Vector3 point = Random::InSphere();
    return point.Length() > 0.001f ? point.Normalized() : Vector3::Up;
}

/// One ray, thrown back by what can't move until it meets a body or has gone its way.
void Exploder::shootFromCurrentPosition() {
    constexpr float shortest = 0.05f; // metres, so that no corner holds a ray for ever
    Vector3 from = object.Position(), direction = AnyDirection();
    for (float reach = radius; reach > 0;) {
        const auto hit = Physics::Raycast(from, direction, reach, {.except = object.Get<RigidBody>()});
        if (!hit) return;
        // The push goes along the ray's last direction, so a body hit by way of a wall is driven
        // away from that wall. Each ray carries an equal share, and those that meet no body are
        // lost.
        if (RigidBody* const body = hit->collider->Body())
            return body->AddForceAt(direction * (force * Time::PhysicsStep / float(probeCount)), hit->point);
        // With a radius of 15, a wall 6 m away leaves 9 m for the rest of the way. As each turn
        // takes at least 0.05 m, a ray ends after some 300 of them.
        reach -= std::max(hit->distance, shortest);
        from = hit->point + hit->normal * 0.01f;
        direction = AnyDirection();
        // Turned to the open side, or the ray could go on through the wall.
        if (Dot(direction, hit->normal) < 0) direction = -direction;
    }
}

// ---- What one sees of it ----

void LightComponent::Describe(Description<LightComponent>& light) {
    light.Fields<&LightComponent::lightning, &LightComponent::radius>();
}

void LightComponent::onExplosionStarted(const Exploder& exploder) {
    if (radius < 0.0001f) radius = exploder.radius;
    StartRoutine(lightUp(exploder.explodeDuration));
}

Routine LightComponent::lightUp(float seconds) {
    const Ref<Object> flash = Object::Spawn(lightning, &object);
    const Ref<LightCone> light = flash ? flash->GetInChildren<LightCone>() : nullptr;
    if (!light) co_return;
    light->reach = radius;
    const float strength = light->strength;
    const double start = Time::Now();
    while (light && Time::Now() - start < seconds) {
        light->strength = strength * (1 - Clamp01(float(Time::Now() - start) / seconds));
        co_await EndOfFrame();
    }
    if (flash) flash->Destroy();
}

void ParticleComponent::Describe(Description<ParticleComponent>& particles) {
    using P = ParticleComponent;
    particles.Fields<&P::explosionEffectsContainer, &P::scale, &P::playbackSpeed>();
}

void ParticleComponent::onExplosionStarted(const Exploder&) {
    // It has no parent, so OnDestroy has to take it away.
    container = Object::Spawn(explosionEffectsContainer, Pose(object.Position()));
    if (!container) return;
    for (ParticleSystem* const system : container->GetAllInChildren<ParticleSystem>()) {
        // With scale 2 and playbackSpeed 2 the particles fly 4 times as fast for half as long, and
        // so twice as far, as scale demands.
        system->speed *= scale * playbackSpeed;
        system->spread *= scale * playbackSpeed;
        system->size = system->size * scale;
        system->life /= playbackSpeed;
    }
    if (LookAtTheTarget* const sign = container->GetInChildren<LookAtTheTarget>())
        sign->target = Object::Find("MainCamera");
}

void ParticleComponent::OnDestroy() {
    if (container) container->DestroyNow();
}

// ---- Cars ----

void CarExploder::CarExploderRange::Describe(Description<CarExploderRange>& range) {
    using R = CarExploderRange;
    range.Fields<&R::speed, &R::explosionEffect, &R::force, &R::destroyAfter>();
}

void CarExploder::Describe(Description<CarExploder>& exploder) { exploder.Fields<&CarExploder::ranges>(); }

void CarExploder::OnContactEnter(const Contact& contact) {
    Object& other = contact.otherObject.Root();
    RigidBody* const body = other.Get<RigidBody>();
    if (effect_instance || ranges.empty() || !body || other.layer != Layer::Named("carbody")) return;
    // Where the log tells of it, the first explosion is left to Break; once that has come,
    // contacts count again.
    if (Playing::Now().speed < 0 || (IsUpToLog() && IsWhole())) return; // a replay runs back through it
    const ContactPoint& point = contact.points.front();
    body->AddImpulse(point.normal * -Explode(point.position).force);
}

const CarExploder::CarExploderRange& CarExploder::Explode(const Vector3& place) {
    const float speed = object.Get<RigidBody>()->Velocity().Length();
    // The limit itself belongs to the next range: with 5, 10 and 20, a speed of 10 gets the third,
    // and so does 30. Both callers make sure that there is at least one.
    const auto found = std::ranges::find_if(ranges, [&](const CarExploderRange& range) { return range.speed > speed; });
    const CarExploderRange& range = found == ranges.end() ? ranges.back() : *found;
    effect_instance = Object::Spawn(range.explosionEffect, Pose(place));
    if (effect_instance) effect_instance->Add<DestroyAfter>().sec = range.destroyAfter;
    hasExploded = true;
    return range;
}

/// On the side of the nearest car.
void CarExploder::Break() {
    if (ranges.empty()) return;
    const RigidBody& body = *object.Get<RigidBody>();
    const auto place = [&](const NetworkRigidbody* car) { return body.ClosestPoint(car->object.Position()); };
    const auto distance = [&](const NetworkRigidbody* car) { return Distance(place(car), car->object.Position()); };
    const auto nearest = std::ranges::min_element(NetworkRigidbody::all, {}, distance);
    // The force of the range goes unused here, so nobody is pushed.
    Explode(nearest == NetworkRigidbody::all.end() ? object.Position() : place(*nearest));
}
