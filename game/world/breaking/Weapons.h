#pragma once

#include "platform/scene/Object.h"
#include "platform/scene/Time.h"

class ParticleSystem;
class Visible;
struct Contact;

// What developers try breakable things with: the scene Yard has them all. No level of the game does.

/// Shoots the chosen one of the weapons below it while "Fire1" is held. The keys 1, 2 and 3 choose.
class devWeapons : public Component {
public:
    static void Describe(Description<devWeapons>&) {}
    void OnStart() override { Choose(0); }
    void OnFrame() override;

private:
    void Choose(std::size_t weapon);
};

class MachineGun : public Component {
public:
    float range = 100;      // metres
    float fireRate = 0.05f; // seconds from shot to shot
    float force = 10, damage = 5;
    int bulletsPerClip = 40, clips = 20;
    float reloadTime = 0.5f; // seconds
    Ref<Visible> muzzleFlash;

    void Fire();
    int GetBulletsLeft() const { return bulletsLeft; }

    static void Describe(Description<MachineGun>& gun);
    void OnStart() override;
    void OnLateFrame() override;

private:
    void FireOneShot();
    Routine Reload();

    Ref<ParticleSystem> hitParticles;
    int bulletsLeft = 0;
    double nextFireTime = 0;
    std::uint64_t lastShotFrame = 0;
};

class weaponProjectile : public Component {
public:
    std::string projectile;  // a template with a body
    float initialSpeed = 20; // m/s
    float reloadTime = 0.5f; // seconds
    int ammoCount = 20;

    void Fire();

    static void Describe(Description<weaponProjectile>& launcher);

private:
    double lastShot = -10; // game time
};

/// Explodes where it hits, or is gone after a while.
class Projectile : public Component {
public:
    std::string explosion; // a template
    float timeOut = 3;     // seconds

    static void Describe(Description<Projectile>& projectile);
    void OnStart() override;
    void OnContactEnter(const Contact& contact) override;

private:
    void Rubbish();
};

/// Makes one copy after the other where it stands, as long as the left mouse button is held.
class TemplateAtPoint : public Component {
public:
    std::string made;  // a template
    float rate = 0.2f; // seconds between two

    static void Describe(Description<TemplateAtPoint>& chute);
    void OnFrame() override;

private:
    double nextCopy = 0; // game time
};

/// Holds the time while X is held, and all sounds with it. Escape ends the program.
class Pause : public Component {
public:
    std::string slowOut, slowIn; // sounds

    static void Describe(Description<Pause>& pause);
    void OnFrame() override;

private:
    TimeScale pace;
};
