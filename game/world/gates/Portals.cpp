/*
 * Shows on a gate's sheet what a camera sees at the place it leads to, and moves a car that drives
 * in to that place. Paired gates send cars to their partner, single ones ask the PortalManager.
 * Both use ExitsInTurn, where NextPlace only looks and TakeNext also moves the turn on, so the
 * picture shows where the next car will come out.
 */
#include "game/world/gates/Portals.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "platform/physics/Gravity.h"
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

bool IsViewDue(const MeshRenderer& sheet) {
    constexpr float near = 30, visible = 90; // metres
    const Camera* const eye = Camera::Main();
    // At 20 metres ahead the view is due in every frame, at 50 only in every fourth, and from 90
    // on not at all. Without a main camera it counts as 90, so nothing is due.
    const float ahead = eye ? eye->ToScreen(sheet.object.Position()).z : visible;
    return ahead > -5 && ahead < (Time::Frame() % 4 == 0 ? visible : near);
}

void SendOn(NetworkRigidbody& car, const Pose& place) {
    // Read before the car is moved, whatever Teleport does to its motion. Only the length
    // survives: a car that slides in at 30 leaves at 15, straight ahead.
    const float speed = car.rigidbody()->Velocity().Length();
    car.Teleport(place.position, place.rotation);
    car.rigidbody()->SetVelocity(place.rotation * Vector3::Forward * (speed / 2));
    auto passed = std::make_shared<GatePassedAction>();
    passed->Place = place.position;
    if (GameSession::instance) GameSession::instance->Do(std::move(passed));
}

bool GatePassedAction::IsAllowed(const GameSession& session) const { return session.IsGoingOn(); }

void GatePassedAction::Start(GameSession& session, bool forward) {
    if (forward && !session.isJumping) Object::Spawn("effects/PortalPassed", Pose(Place, Gravity::UprightAt(Place)));
}

/// Else another part of the car has sent it off already.
static bool IsAt(const NetworkRigidbody& car, const Object& gate) {
    constexpr float near = 10; // metres
    return Distance(car.object.Position(), gate.Position()) < near;
}

const Object* ExitsInTurn::NextPlace() const {
    // From -1 the first place is 0; with three places, 2 is followed by 3 % 3 = 0. An empty list
    // must not reach the remainder.
    return spawnPoints.empty() ? nullptr : spawnPoints[std::size_t(lastSpawnPoint + 1) % spawnPoints.size()].Get();
}

Pose ExitsInTurn::TakeNext() {
    const Pose next = NextPlace()->WorldPose();
    lastSpawnPoint = (lastSpawnPoint + 1) % int(spawnPoints.size());
    return next;
}

/// What a driver will see who comes out there.
static void LookOutAt(Camera& camera, const Pose& exit) {
    constexpr float eyes = 2.4f; // metres
    camera.object.SetWorldPose({exit.position + exit.rotation * Vector3::Up * eyes, exit.rotation});
}

// ---- Pairs ----

void PortalMirror::Describe(Description<PortalMirror>& gate) {
    using P = PortalMirror;
    gate.Fields<&P::destinationPortal, &P::camera, &P::sheet, &P::spawnPoints>();
}

void PortalMirror::OnStart() {
    // Kept before the gate turns to any viewer, so that Exit sends cars the way the level has it.
    place = object.WorldPose();
    if (!destinationPortal) return Debug::LogError("the gate ", object.Path(), " leads nowhere");
    ShowView(*sheet, *destinationPortal->camera);
}

/// Without other places cars come out before the gate.
Pose PortalMirror::Exit() const {
    constexpr float before = 5; // metres
    if (const Object* const next = NextPlace()) return next->WorldPose();
    return {place.position + place.rotation * Vector3::Forward * before, place.rotation};
}

void PortalMirror::OnFrame() {
    if (!destinationPortal) return;
    // This gate's sheet shows the partner's camera, so this gate switches that one, but aims its
    // own for the partner.
    destinationPortal->camera->SetEnabled(IsViewDue(*sheet));
    LookOutAt(*camera, Exit());
    TurnToViewer();
}

void PortalMirror::TurnToViewer() {
    constexpr float nearest = 12, rate = 3; // metres: nobody shall drive past it at the last moment; share a second
    const Camera* const eye = Camera::Main();
    const Vector3 way = eye ? eye->object.Position() - object.Position() : Vector3();
    if (Horizontal(way).Length() < nearest) return;
    const Quaternion wanted = Quaternion::Look(Horizontal(way));
    // At 60 frames a second each frame closes 3 / 60 = 5% of the remaining angle. The limit keeps
    // a frame longer than a third of a second from overshooting.
    object.SetRotation(Slerp(object.Rotation(), wanted, std::min(rate * Time::Delta(), 1.0f)));
}

void PortalMirror::OnTriggerEnter(Collider& other) {
    NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    if (!destinationPortal || !car || !car->IsMine || Playing::Now().IsReplay) return;
    if (!IsAt(*car, object)) return;
    // The turn is the partner's, which thus counts its own arrivals. TakeNext needs a place, hence
    // the question first.
    SendOn(*car, destinationPortal->NextPlace() ? destinationPortal->TakeNext() : destinationPortal->Exit());
}

// ---- Single gates ----

void PortalManager::Describe(Description<PortalManager>& manager) { manager.Fields<&PortalManager::spawnPoints>(); }

void PortalManager::TeleportCar(NetworkRigidbody& car) {
    if (NextPlace() && car.IsMine) SendOn(car, TakeNext());
}

void Portal::Describe(Description<Portal>& gate) { gate.Fields<&Portal::camera, &Portal::sheet>(); }

void Portal::OnStart() { ShowView(*sheet, *camera); }

void Portal::OnFrame() {
    // All single gates share the manager's turn: when a car has gone through one, the others show
    // the next place too.
    const Object* const next = PortalManager::instance ? PortalManager::instance->NextPlace() : nullptr;
    camera->SetEnabled(next && IsViewDue(*sheet));
    if (next) LookOutAt(*camera, next->WorldPose());
}

void Portal::OnTriggerEnter(Collider& other) {
    NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    if (!car || !PortalManager::instance || Playing::Now().IsReplay || !IsAt(*car, object)) return;
    PortalManager::instance->TeleportCar(*car);
}

// Each beginning switches the effect off, so that it doesn't stay on from the game before.
void PortalEffect::OnCreate() { Playing::begins.Listen(*this, &PortalEffect::BeginAnew); }

void PortalEffect::BeginAnew() {
    if (effect) effect->SetActive(false);
}

void PortalEffect::OnTriggerEnter(Collider& other) {
    const NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    if (effect && car && car->IsPlayer) effect->SetActive(true);
}
