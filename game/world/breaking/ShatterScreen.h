#pragma once

#include "platform/scene/Object.h"

class NetworkRigidbody;

/// A shell around a cone that breaks when a car takes it: glass, or a charge that also blows the cars away.
class ShatterScreen : public Component {
public:
    Ref<Object> shatter, breakableShatter; // whole, and in pieces: inactive until it breaks
    bool destroyed = false;
    float fadeAfter = 2.5f, fadeTime = 0.5f; // seconds that the pieces stay, and go in

    // A charge; forces are the change of a car's speed, m/s.
    bool tntEfeect = false;
    float tntForceOnOwner = 1, tntForce = 1;    // on who drove into it, and on all others
    float tntMinRadius = 10, tntMaxRadius = 20; // metres: full force up to there, none from there on

    /// Breaks it, once. Without a car it is only for the looks, and pushes nobody.
    void OnCarHit(Object* car, NetworkRigidbody* owner);

    /// The share of the force that reaches so far, 0 to 1.
    float ForceAt(float distance) const;

    static void Describe(Description<ShatterScreen>& screen);

private:
    void Push(const NetworkRigidbody* owner) const;
};

/// Shows the effect that the player has chosen for cones once at the start, silently and far away, so that nobody has
/// to wait for it later. It sits on "preloadedEffect", whose children these effects are.
class PreloadEffects : public Component {
public:
    static void Describe(Description<PreloadEffects>&) {}
    void OnStart() override { StartRoutine(ShowOnce()); }

private:
    Routine ShowOnce();
};
