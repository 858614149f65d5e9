#pragma once

#include "platform/scene/Object.h"

class Abilities;
class ConeBeacon;
class GameSession;
class SupplySpawnPoint;
class WorldLabel;

/// Comes down on a parachute when the player calls for supplies. The first car that touches it has what is in it. How
/// high it is and whether it is still there follow from the session's clock, so a replay shows it forwards and back.
class SupplyCrate : public Component {
public:
    float fallsFrom = 20, fallSpeed = 8; // metres, m/s: down before a fast driver has passed
    float lasts = 90;                    // seconds, from the moment when it was called
    float reach = 3;                     // metres from where it lands to the middle of a car
    std::string takenEffect;             // a template
    Ref<Object> view;                    // everything that one sees of it
    Ref<Object> crate, parachute;
    Ref<Object> landed; // what there is only on the ground
    Ref<ConeBeacon> beacon;
    Ref<WorldLabel> name; // of what is in it, where that is only one thing

    /// Ahead of the car that calls it; null when nobody knows where that was. Only a replay knows when it ends.
    static Object* Drop(const GameSession& session, int carId, float time, float end);
    static Object* DropAt(const Pose& place, float time);

    void BeTaken(); // by whoever has reached it

    static void Describe(Description<SupplyCrate>& crate);
    void OnStart() override;
    void OnFrame() override;

private:
    float WhenTaken() const;
    void Fall(float age);
    void LookForCars();
    void Open(Abilities& abilities) const; // the player has it

    const SupplySpawnPoint* point = nullptr; // of the level, on which it lies

    float called = -1;  // seconds on the session's clock
    float taken = 1e9f; // the same
};
