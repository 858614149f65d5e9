#include "game/world/breaking/Destructibles.h"

#include "game/core/Playing.h"
#include "platform/audio/AudioSource.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/MeshRenderer.h"
#include "platform/render/ParticleSystem.h"

static const Register<BarrelWreckage> registerBarrelWreckage;
static const Register<ShedDamageHandler> registerShedDamageHandler;
static const Register<CrateDamageHandler> registerCrateDamageHandler;
static const Register<crateExplosion> registerCrateExplosion;
static const Register<removeDebris> registerRemoveDebris;
static const Register<fireDamage> registerFireDamage;

// ---- Wear ----

void Destructible::ApplyDamage(float damage) {
    if (hitPoints <= 0) return;
    hitPoints -= damage;
    if (hitPoints > 0) return;
    SetOnFire(true);
    BreakSoon();
}

void Destructible::BreakSoon() {
    if (!IsPending("DelayedDetonate")) SendLater("DelayedDetonate", detonationDelay);
}

/// In a replay it breaks when it did in the drive. There it may have been hit less hard, and doesn't burn on.
void Destructible::DelayedDetonate() {
    if (IsUpToLog()) SetOnFire(false);
    else object.SendDown("Detonate");
}

void Destructible::SetOnFire(bool burns) {
    if (ParticleSystem* const fire = object.GetInChildren<ParticleSystem>()) fire->object.SetActive(burns);
}

void Destructible::Detonate() {
    if (object.IsActive() && !deadReplacement.empty()) Object::Spawn(deadReplacement, object.WorldPose());
    object.SetActive(false); // nobody breaks it twice
    object.Destroy();
}

void CrateDamageHandler::Describe(Description<CrateDamageHandler>& crate) {
    DescribeAs(crate);
    crate.Fields<&CrateDamageHandler::damage>();
}

void CrateDamageHandler::OnContactEnter(const Contact& contact) {
    constexpr float hard = 4, worn = 10;  // m/s; hit points
    if (Playing::Now().speed < 0) return; // a replay runs back through it
    if (contact.relativeVelocity.Length() <= hard) return;
    hitPoints -= float(damage);
    if (hitPoints <= worn) BreakSoon();
}

// ---- Crates that explode ----

void crateExplosion::Describe(Description<crateExplosion>& explosion) {
    using E = crateExplosion;
    explosion.Fields<&E::explosionRadius, &E::explosionPower, &E::explosionDamage, &E::explosionTime>();
}

void crateExplosion::OnStart() {
    constexpr float lift = 3;
    const Vector3 middle = object.Position();
    for (RigidBody* const body : Physics::BodiesWithin(middle, explosionRadius)) {
        body->AddExplosion(explosionPower, middle, explosionRadius, lift);
        if (AudioSource* const bang = object.Get<AudioSource>()) bang->Play();
        const float distance = Distance(middle, body->ClosestPoint(middle));
        body->object.SendUp("ApplyDamage", (1 - Clamp01(distance / explosionRadius)) * explosionDamage);
    }
    StartRoutine(Flare());
    CallLater(explosionTime, [this] { End(); });
    Playing::begins.Listen(*this, &crateExplosion::End); // or it would hit what stands there again
}

Routine crateExplosion::Flare() {
    const Ref<ParticleSystem> fire = object.Get<ParticleSystem>();
    if (!fire) co_return;
    fire->SetEnabled(true);
    co_await Seconds(0.5f);
    if (fire) fire->rate = 0;
}

// ---- What is left ----

void removeDebris::Describe(Description<removeDebris>& debris) {
    debris.Fields<&removeDebris::target, &removeDebris::fadeDuration>();
}

void removeDebris::OnStart() {
    CallLater(10, [this] { object.Destroy(); });
}

void removeDebris::OnFrame() {
    if (!target) return;
    for (MeshRenderer* const mesh : target->GetAllInChildren<MeshRenderer>())
        mesh->color.a = std::max(mesh->color.a - Time::Delta() / float(fadeDuration), 0.0f);
}

void fireDamage::OnTriggerEnter(Collider& other) {
    if (object.name == "crate") other.object.Destroy();
}
