/*
 * Lets a player choose and fire weapons, drop objects and change the pace of time. devWeapons
 * sends "Fire" down in every frame that the button is held, and MachineGun and weaponProjectile,
 * which take it as a message, each hold back by their own clock and ammunition. The gun's ray does
 * its harm at once; the launcher's Projectile flies until a contact or its timeOut, and both end
 * in Rubbish. TemplateAtPoint and Pause read the input themselves.
 */
#include "game/world/breaking/Weapons.h"

#include "platform/audio/AudioSource.h"
#include "platform/input/Input.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/ParticleSystem.h"
#include "platform/scene/GameLoop.h"

static const Register<devWeapons> registerDevWeapons;
static const Register<MachineGun> registerMachineGun;
static const Register<weaponProjectile> registerWeaponProjectile;
static const Register<Projectile> registerProjectile;
static const Register<TemplateAtPoint> registerTemplateAtPoint;
static const Register<Pause> registerPause;

// ---- Choosing ----

void devWeapons::Choose(std::size_t weapon) {
    // A number without a child leaves them all inactive.
    for (std::size_t i = 0; i < object.Children().size(); ++i) object.Children()[i]->SetActive(i == weapon);
}

void devWeapons::OnFrame() {
    if (Input::Axis("Fire1") > 0) object.SendDown("Fire");
    constexpr Key keys[] = {Key::Alpha1, Key::Alpha2, Key::Alpha3};
    for (std::size_t i = 0; i < std::size(keys); ++i)
        if (Input::WentDown(keys[i])) Choose(i);
}

// ---- The machine gun ----

void MachineGun::Describe(Description<MachineGun>& gun) {
    using M = MachineGun;
    gun.Fields<&M::range, &M::fireRate, &M::force, &M::damage, &M::bulletsPerClip, &M::clips, &M::reloadTime,
               &M::muzzleFlash>();
    gun.Messages<&M::Fire>();
}

void MachineGun::OnStart() {
    hitParticles = object.GetInChildren<ParticleSystem>();
    bulletsLeft = bulletsPerClip;
}

/// Several shots a frame when it is quick.
void MachineGun::Fire() {
    if (bulletsLeft == 0) return;
    // After a pause the clock is pulled up to one frame ago, or the loop would make up for the
    // pause with a burst. At a fireRate of 0.05 and a frame of 0.1 s, about two shots fall due.
    if (Time::Now() - fireRate > nextFireTime) nextFireTime = Time::Now() - Time::Delta();
    for (; nextFireTime < Time::Now() && bulletsLeft > 0; nextFireTime += fireRate) FireOneShot();
}

void MachineGun::FireOneShot() {
    const Vector3 direction = object.Forward();
    if (const auto hit = Physics::Raycast(object.Position(), direction, range)) {
        if (RigidBody* const body = hit->collider->Body()) body->AddForceAt(direction * force, hit->point);
        if (hitParticles) hitParticles->Emit(hit->point, hit->normal * 3, 4);
        hit->collider->object.SendUp("ApplyDamage", damage);
    }
    lastShotFrame = Time::Frame();
    // Enabled so that OnLateFrame lights the flash in this same frame; the first frame without a
    // shot puts it out and disables the gun again.
    SetEnabled(true);
    // Just the shot that empties the clip starts a reload, and Fire does nothing until that is
    // done.
    if (--bulletsLeft == 0) StartRoutine(Reload());
}

Routine MachineGun::Reload() {
    co_await Seconds(reloadTime);
    // The first clip isn't counted in `clips`: with 20 of them there are 21 to fire.
    if (clips <= 0) co_return;
    --clips;
    bulletsLeft = bulletsPerClip;
}

void MachineGun::OnLateFrame() {
    if (!muzzleFlash) return;
    const bool hasFired = lastShotFrame == Time::Frame();
    muzzleFlash->SetEnabled(hasFired);
    if (AudioSource* const sound = object.Get<AudioSource>()) {
        sound->loop = hasFired;
        if (hasFired && !sound->IsPlaying()) sound->Play();
    }
    if (!hasFired) SetEnabled(false);
}

// ---- The launcher ----

void weaponProjectile::Describe(Description<weaponProjectile>& launcher) {
    using W = weaponProjectile;
    launcher.Fields<&W::projectile, &W::initialSpeed, &W::reloadTime, &W::ammoCount>();
    launcher.Messages<&W::Fire>();
}

void weaponProjectile::Fire() {
    if (Time::Now() <= lastShot + reloadTime || ammoCount <= 0) return;
    Object* const shot = Object::Spawn(projectile, object.WorldPose());
    if (!shot) return;
    shot->Get<RigidBody>()->SetVelocity(object.Forward() * initialSpeed);
    Collider* const own = shot->Get<Collider>();
    // The shot starts at the launcher itself, and a contact with it or its root would set it off
    // at once.
    for (const Object* const shooter : {&object, &object.Root()})
        if (Collider* const solid = shooter->Get<Collider>(); solid && own) Physics::Ignore(*own, *solid);
    // Counted only now, so a shot that could not be spawned costs neither time nor ammunition.
    lastShot = Time::Now();
    --ammoCount;
}

void Projectile::Describe(Description<Projectile>& projectile) {
    projectile.Fields<&Projectile::explosion, &Projectile::timeOut>();
}

void Projectile::OnStart() {
    CallLater(timeOut, [this] { Rubbish(); });
}

void Projectile::OnContactEnter(const Contact& contact) {
    const ContactPoint& point = contact.points.front();
    // The turn takes the template's up to the surface's normal, 90 degrees at a wall. On flat
    // ground the axis has no length, and no turn is made.
    const Vector3 axis = Cross(Vector3::Up, point.normal);
    const Quaternion turn = Quaternion::AngleAxis(AngleBetween(Vector3::Up, point.normal), axis);
    Object::Spawn(explosion, {point.position, axis.Length() > 0.001f ? turn : Quaternion()});
    Rubbish();
}

/// Its smoke stays in the air.
void Projectile::Rubbish() {
    if (ParticleSystem* const trail = object.GetInChildren<ParticleSystem>()) {
        trail->rate = 0;
        // Let go before the object is destroyed, or the trail would go with it.
        trail->object.SetParent(nullptr);
    }
    object.Destroy();
}

void TemplateAtPoint::Describe(Description<TemplateAtPoint>& chute) {
    chute.Fields<&TemplateAtPoint::made, &TemplateAtPoint::rate>();
}

void TemplateAtPoint::OnFrame() {
    if (!Input::IsDown(Key::Mouse0) || Time::Now() < nextCopy) return;
    nextCopy = Time::Now() + rate;
    Object::Spawn(made, object.WorldPose());
}

// ---- Time ----

void Pause::Describe(Description<Pause>& pause) { pause.Fields<&Pause::slowOut, &Pause::slowIn>(); }

void Pause::OnFrame() {
    if (Input::IsDown(Key::Escape)) GameLoop::Quit();
    if (Input::WentDown(Key::X)) {
        pace.Set(0);
        Audio::PlayOnce(Audio::Find(slowIn));
    } else if (Input::WentUp(Key::X)) {
        pace.Set(1);
        Audio::PlayOnce(Audio::Find(slowOut));
    }
    // Set anew in every frame, so a pitch given elsewhere doesn't last; at half the time scale it
    // is 0.5.
    for (AudioSource* const source : Object::FindAll<AudioSource>()) source->pitch = Time::Scale();
}
