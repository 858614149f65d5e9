#pragma once

#include "game/world/breaking/Restock.h"

/// A bulb that bursts when a car drives through it.
class CollidableFXObject : public Breakable {
public:
    std::string CollisionEffect; // a template; may be empty
    float EffectLifeTime = 1;    // seconds

    static void Describe(Description<CollidableFXObject>& bulb);
    void OnStart() override;
    void OnTriggerEnter(Collider& other) override;
    void Break() override;

private:
    void ShowEffect(const Pose& place) const;

    static inline bool dummyCreated = false;
    bool isBroken = false;
};

/// The hat of a snowman, which the player's car can knock off. It counts once, and only beside its "SnowManBase".
class HatTrigger : public Component {
public:
    static void Describe(Description<HatTrigger>&) {}
    void OnStart() override;
    void OnContactEnter(const Contact& contact) override;

private:
    Ref<Object> SnowManBase;
};
