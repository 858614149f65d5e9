/*
 * Swaps a whole shell for its pieces, once, and lets a charge push the cars away. OnCarHit does
 * the swap at once and leaves Push and the shell's end to timers; Push weighs each car by its
 * distance with ForceAt. PreloadEffects calls the same OnCarHit on a muted copy, without a car.
 */
#include "game/world/breaking/ShatterScreen.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/cameras/LookAtTheTarget.h"
#include "game/core/Playing.h"
#include "game/session/Abilities.h"
#include "platform/audio/AudioSource.h"
#include "platform/physics/Collider.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/RigidBody.h"

static const Register<ShatterScreen> registerShatterScreen;
static const Register<PreloadEffects> registerPreloadEffects;

void ShatterScreen::Describe(Description<ShatterScreen>& screen) {
    using S = ShatterScreen;
    screen.Fields<&S::shatter, &S::breakableShatter, &S::fadeAfter, &S::fadeTime, &S::tntEfeect, &S::tntForceOnOwner,
                  &S::tntForce, &S::tntMinRadius, &S::tntMaxRadius>();
}

void ShatterScreen::OnCarHit(Object* car, NetworkRigidbody* owner) {
    if (std::exchange(destroyed, true)) return;
    if (shatter) shatter->SetActive(false);
    if (breakableShatter) breakableShatter->SetActive(true);
    if (Collider* const collider = object.Get<Collider>()) collider->SetEnabled(false);
    if (LookAtTheTarget* const view = object.Get<LookAtTheTarget>()) view->SetEnabled(false);
    if (AudioSource* const sound = object.Get<AudioSource>()) sound->Play();
    if (tntEfeect && (car || owner))
        CallLater(0.1f, [this, owner = Ref<NetworkRigidbody>(owner)] { Push(owner.Get()); });
    CallLater(fadeAfter + fadeTime, [this] { object.Destroy(); });
}

// ---- The charge ----

float ShatterScreen::ForceAt(float distance) const {
    // Equal radii would make the division below one by zero; here the force ends at a sharp edge
    // instead.
    if (tntMaxRadius <= tntMinRadius) return distance <= tntMinRadius ? 1 : 0;
    // With 10 and 20 m, a car at 15 gets half, and one at 5 gets 1.5 cut to 1.
    return Clamp01((tntMaxRadius - distance) / (tntMaxRadius - tntMinRadius));
}

void ShatterScreen::Push(const NetworkRigidbody* owner) const {
    constexpr float near = 0.5f; // metres: there is no way out but up
    for (const NetworkRigidbody* const car : NetworkRigidbody::all) {
        RigidBody* const body = car->rigidbody();
        if (!body) continue;
        const Vector3 place = car->object.Position(), way = object.Position() - place, up = Gravity::UpAt(place);
        const Vector3 inwards = way.Length() < near ? -up : way.Normalized();
        const float strength = ForceAt(way.Length()) * (car == owner ? tntForceOnOwner : tntForce);
        // Up and away in equal parts for a car on the same level, and straight up, twice as strong
        // as either, for one within 0.5 m. It takes hold a metre from the car's position, towards
        // the shell.
        body->AddVelocityAt((up - inwards) * strength, place + inwards);
    }
}

// ---- At the start ----

Routine PreloadEffects::ShowOnce() {
    co_await Seconds(0.2f);
    const Abilities* const abilities = Playing::Now().abilities.Get();
    if (!abilities || abilities->effectToUse.empty()) co_return;
    const Object* const kept = object.FindChild(abilities->effectToUse);
    if (!kept) {
        Debug::LogError(abilities->effectToUse, " not found !!", abilities->effectToUse);
        co_return;
    }
    Object* const copy = Object::Spawn("effects/" + kept->name, kept->WorldPose());
    if (!copy) co_return;
    // Muted before OnCarHit, which starts the sound.
    if (AudioSource* const sound = copy->Get<AudioSource>()) sound->volume = 0;
    if (ShatterScreen* const screen = copy->Get<ShatterScreen>()) screen->OnCarHit(nullptr, nullptr);
}
