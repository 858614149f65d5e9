#pragma once

#include "platform/scene/Only.h"

class Camera;
class MeshRenderer;
class NetworkRigidbody;

// ---- What all gates have in common ----

void ShowView(MeshRenderer& sheet, Camera& behind);    // what one sees through it
bool IsInSight(const MeshRenderer& sheet);             // the view behind it costs something only then
void SendOn(NetworkRigidbody& car, const Pose& place); // it drives on from there at half its speed

/// One of two gates that lead to each other. Through it one sees what lies before the other one, and a car that drives
/// into it comes out there at half its speed.
class PortalMirror : public Component {
public:
    Ref<PortalMirror> destinationPortal;
    Ref<Camera> camera; // looks out of this gate, for the other one
    Ref<MeshRenderer> sheet;

    static void Describe(Description<PortalMirror>& gate);
    void OnStart() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;
};

/// Has the places to which a level's single gates send cars, and sends each car to the next one.
class PortalManager : public Component {
public:
    static inline Only<PortalManager> instance;

    std::vector<Ref<Object>> spawnPoints;
    int lastSpawnPoint = -1;

    const Object* NextPlace() const; // null when there is none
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

/// Switches something on when the player comes near a gate.
class PortalEffect : public Component {
public:
    Ref<Object> effect;

    static void Describe(Description<PortalEffect>& near) { near.Fields<&PortalEffect::effect>(); }
    void OnTriggerEnter(Collider& other) override;
};
