#pragma once

#include "game/world/breaking/Restock.h"

/// Takes damage until it catches fire, and breaks soon after. Others hurt it by "ApplyDamage", and "Detonate" breaks it
/// at once.
class Destructible : public Breakable {
public:
    float hitPoints = 100;
    float detonationDelay = 0;   // seconds from its end to its breaking
    std::string deadReplacement; // a template left in its place

    void ApplyDamage(float damage);
    void DelayedDetonate();
    void Detonate();
    void Break() override { Detonate(); }

protected:
    template <class T>
    static void DescribeAs(Description<T>& thing) {
        thing.template Fields<&T::hitPoints, &T::detonationDelay, &T::deadReplacement>();
        thing.template Messages<&T::ApplyDamage, &T::DelayedDetonate, &T::Detonate>();
    }
    void BreakSoon();

private:
    void SetOnFire(bool burns);
};

class BarrelWreckage final : public Destructible {
public:
    static void Describe(Description<BarrelWreckage>& barrel) { DescribeAs(barrel); }
};

class ShedDamageHandler final : public Destructible {
public:
    static void Describe(Description<ShedDamageHandler>& shed) { DescribeAs(shed); }
};

/// A crate also suffers from what it hits hard, or what hits it.
class CrateDamageHandler final : public Destructible {
public:
    int damage = 10; // by each hit

    static void Describe(Description<CrateDamageHandler>& crate);
    void OnContactEnter(const Contact& contact) override;
};

/// Goes off where it is made: throws bodies about and damages what can break.
class crateExplosion : public Component {
public:
    float explosionRadius = 5;   // metres
    float explosionPower = 10;   // newtons, for one physics step
    float explosionDamage = 100; // in its middle
    float explosionTime = 1;     // seconds until it is gone

    void End() { object.Destroy(); }

    static void Describe(Description<crateExplosion>& explosion);
    void OnStart() override;

private:
    Routine Flare();
};

/// Debris that fades away.
class removeDebris : public Component {
public:
    Ref<Object> target;
    int fadeDuration = 10; // seconds

    static void Describe(Description<removeDebris>& debris);
    void OnStart() override;
    void OnFrame() override;
};

/// Burns up what falls into a crate on fire.
class fireDamage : public Component {
public:
    static void Describe(Description<fireDamage>&) {}
    void OnTriggerEnter(Collider& other) override;
};
