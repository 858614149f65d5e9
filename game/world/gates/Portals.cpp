#include "game/world/gates/Portals.h"

#include "game/core/Playing.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "platform/audio/AudioSource.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "platform/render/MeshRenderer.h"

static const Register<PortalMirror> registerPortalMirror;
static const Register<PortalManager> registerPortalManager;
static const Register<Portal> registerPortal;
static const Register<PortalEffect> registerPortalEffect;

void ShowView(MeshRenderer& sheet, Camera& behind) {
    Material* const view = sheet.OwnMaterial("portalSheet");
    view->kind = Material::Kind::Solid;
    view->color = Color::Black;
    view->glow = Color::White;
    view->glowStrength = 0.6f;
    view->textureScale = {1, -1}; // pictures of cameras begin at the bottom
    view->textureOffset = {0, 1};
    view->glowMap = behind.Picture();
}

bool IsInSight(const MeshRenderer& sheet) {
    constexpr float visible = 90; // metres
    const Camera* const eye = Camera::Main();
    const float ahead = eye ? eye->ToScreen(sheet.object.Position()).z : visible;
    return ahead > -5 && ahead < visible;
}

void SendOn(NetworkRigidbody& car, const Pose& place) {
    const float speed = car.rigidbody()->Velocity().Length();
    car.Teleport(place.position, place.rotation);
    car.rigidbody()->SetVelocity(place.rotation * Vector3::Forward * (speed / 2));
}

/// Else another part of the car has sent it off already.
static bool IsAt(const NetworkRigidbody& car, const Object& gate) {
    constexpr float near = 10; // metres
    return Distance(car.object.Position(), gate.Position()) < near;
}

void PortalMirror::Describe(Description<PortalMirror>& gate) {
    gate.Fields<&PortalMirror::destinationPortal, &PortalMirror::camera, &PortalMirror::sheet>();
}

void PortalMirror::OnStart() {
    if (!destinationPortal) return Debug::LogError("the gate ", object.Path(), " leads nowhere");
    ShowView(*sheet, *destinationPortal->camera);
}

void PortalMirror::OnFrame() {
    if (destinationPortal) destinationPortal->camera->SetEnabled(IsInSight(*sheet));
}

void PortalMirror::OnTriggerEnter(Collider& other) {
    constexpr float before = 5; // metres from the other gate to where cars come out
    NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    if (!destinationPortal || !car || !car->IsMine || Playing::Now().IsReplay) return;
    if (!IsAt(*car, object)) return;
    const Object& exit = destinationPortal->object;
    SendOn(*car, {exit.Position() + exit.Forward() * before, exit.Rotation()});
    if (AudioSource* const sound = exit.Get<AudioSource>()) sound->Play();
}

// ---- Single gates ----

void PortalManager::Describe(Description<PortalManager>& manager) { manager.Fields<&PortalManager::spawnPoints>(); }

const Object* PortalManager::NextPlace() const {
    return spawnPoints.empty() ? nullptr : spawnPoints[std::size_t(lastSpawnPoint + 1) % spawnPoints.size()].Get();
}

void PortalManager::TeleportCar(NetworkRigidbody& car) {
    const Object* const place = NextPlace();
    if (!place || !car.IsMine) return;
    lastSpawnPoint = (lastSpawnPoint + 1) % int(spawnPoints.size());
    SendOn(car, place->WorldPose());
    Object::Spawn("effects/PortalPassed", place->WorldPose());
}

void Portal::Describe(Description<Portal>& gate) { gate.Fields<&Portal::camera, &Portal::sheet>(); }

void Portal::OnStart() { ShowView(*sheet, *camera); }

void Portal::OnFrame() {
    constexpr float eyes = 2.4f; // metres
    const Object* const next = PortalManager::instance ? PortalManager::instance->NextPlace() : nullptr;
    camera->SetEnabled(next && IsInSight(*sheet));
    if (next) camera->object.SetWorldPose({next->Position() + next->Up() * eyes, next->Rotation()});
}

void Portal::OnTriggerEnter(Collider& other) {
    NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    if (!car || !PortalManager::instance || Playing::Now().IsReplay || !IsAt(*car, object)) return;
    PortalManager::instance->TeleportCar(*car);
}

void PortalEffect::OnTriggerEnter(Collider& other) {
    const NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    if (effect && car && car->IsPlayer) effect->SetActive(true);
}
