#pragma once

#include "game/session/actions/ActionFields.h"
#include "platform/scene/Only.h"

class Camera;
class MeshRenderer;
class NetworkRigidbody;

// ---- What all gates have in common ----

void ShowView(MeshRenderer& sheet, Camera& behind); // what one sees through it
bool IsViewDue(const MeshRenderer& sheet);          // it costs much: never out of sight, from afar now and then

/// It drives on from there at half its speed, out of sparks.
void SendOn(NetworkRigidbody& car, const Pose& place);

/// A car came out of a gate. Older files don't tell.
class GatePassedAction : public ActionOf<GatePassedAction, 40> {
public:
    static constexpr std::string_view ClassName = "GatePassedAction";

    Vector3 Place;

    bool IsAllowed(const GameSession& session) const override;
    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) { field("", action.Place); }
};

/// Where cars come out, one after the other.
class ExitsInTurn {
public:
    std::vector<Ref<Object>> spawnPoints;
    int lastSpawnPoint = -1;

    const Object* NextPlace() const; // null when there is none
    Pose TakeNext();                 // there must be one
};

/// One of two gates that lead to each other. It turns to the viewer, who sees through it what lies before the other one,
/// and a car that drives into it comes out there at half its speed.
class PortalMirror : public Component, public ExitsInTurn { // of cars that come from the other gate
public:
    Ref<PortalMirror> destinationPortal;
    Ref<Camera> camera; // sees what they will, for the other gate
    Ref<MeshRenderer> sheet;

    static void Describe(Description<PortalMirror>& gate);
    void OnStart() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;

private:
    Pose Exit() const;
    void TurnToViewer();

    Pose place; // as the level has it
};

/// Has the places to which a level's single gates send cars, and sends each car to the next one.
class PortalManager : public Component, public ExitsInTurn {
public:
    static inline Only<PortalManager> instance;

    void TeleportCar(NetworkRigidbody& car);

    static void Describe(Description<PortalManager>& manager);
    void OnCreate() override { instance = this; }
};

/// A gate without a partner. The PortalManager knows where it leads.
class Portal : public Component {
public:
    Ref<Camera> camera; // looks out where it leads now
    Ref<MeshRenderer> sheet;

    static void Describe(Description<Portal>& gate);
    void OnStart() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;
};

/// Switches something on when the player comes near a gate, for the rest of his game.
class PortalEffect : public Component {
public:
    Ref<Object> effect;

    static void Describe(Description<PortalEffect>& near) { near.Fields<&PortalEffect::effect>(); }
    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;

private:
    void BeginAnew();
};
