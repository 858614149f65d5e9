#pragma once

#include "platform/scene/Only.h"

class Camera;
class GameSession;
class MeshRenderer;
class NetworkRigidbody;

/// Cars with it can open gates.
class PortalSupport : public Component {
public:
    static void Describe(Description<PortalSupport>& /*support*/) {}
};

/// The gate that opens before the player's car. It turns to him until he drives in, and shows where he will come out.
class PortalEnter : public Component {
public:
    Ref<MeshRenderer> meshRenderer; // the sheet to drive through
    Ref<Object> target; // the player's car; none where the gate hangs on a wall, or once he has gone through

    static void Describe(Description<PortalEnter>& gate);
    void OnStart() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;
};

/// Where he comes out: farther on, or before the next cone, round which it goes so that the way from the entrance leads
/// straight to it.
class PortalExit : public Component {
public:
    Ref<Camera> cam;     // sees what the entrance shows
    float distance = 20; // metres from the cone

    void Teleport(NetworkRigidbody& car);

    static void Describe(Description<PortalExit>& gate);
    void OnFrame() override;

private:
    void HideNear(const Object* car) const;
};

/// Opens a pair of gates for the player, one pair at a time, when he asks for it or drives into the trigger that a level
/// may give it. Where they stand follows from the log and the level alone, so a replay opens the same ones.
class PortalSpawner : public Component {
public:
    static inline Only<PortalSpawner> instance;

    Ref<PortalEnter> portalEnterScript; // of the open pair
    Ref<PortalExit> portalExitScript;

    /// For the car with that number, as it was at that moment.
    void InsertPortal(const GameSession& session, int carId, float time);
    void DeletePortal();

    /// A place on the ground that a driver reaches from `pos`, or at the wall in his way.
    struct Place {
        Vector3 point;
        Vector3 groundVector = Vector3::Up;
        Vector3 wallVector; // zero unless a wall stands there
    };
    static std::optional<Place> GetValidPointFrom(const Vector3& pos, const Vector3& dir, float dist, bool includeWall);

    static void Describe(Description<PortalSpawner>& /*spawner*/) {}
    void OnCreate() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;
};
