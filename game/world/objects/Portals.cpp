/*
 * Gates that show what lies behind another gate and send cars there. At the start a gate puts the
 * picture of its destination's camera on its own sheet; on each frame it runs that camera only
 * while the sheet is in sight. A car that touches the trigger is moved to the front of the other
 * gate. Each beginning of a session decides anew whether the gates are there, which they are in
 * free mode only.
 */
#include "game/world/objects/Portals.h"

#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "platform/audio/AudioSource.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "platform/render/MeshRenderer.h"

static const Register<PortalMirror> registerPortalMirror;

void ShowView(MeshRenderer& sheet, Camera& behind) {
    Material* const view = sheet.OwnMaterial("portalSheet");
    view->kind = Material::Kind::Solid;
    view->color = Color::Black;
    view->glow = Color::White;
    view->glowStrength = 0.6f;
    view->textureScale = {1, -1}; // pictures of cameras begin at the bottom
    // Together with the scale of -1 this turns v into 1 - v: 0.25 reads the picture at 0.75.
    view->textureOffset = {0, 1};
    view->glowMap = behind.Picture();
}

bool IsInSight(const MeshRenderer& sheet) {
    constexpr float visible = 90; // metres
    const Camera* const eye = Camera::Main();
    // Without a main camera the distance equals the limit, which counts as out of sight.
    const float ahead = eye ? eye->ToScreen(sheet.object.Position()).z : visible;
    return ahead > -5 && ahead < visible;
}

void SendOn(NetworkRigidbody& car, const Pose& place) {
    // Read before the teleport, so that it is the speed of arrival whatever the move does to the
    // body.
    const float speed = car.rigidbody()->Velocity().Length();
    car.Teleport(place.position, place.rotation);
    // Whatever way the car came in, it leaves straight ahead at half its speed: 20 m/s become 10.
    car.rigidbody()->SetVelocity(place.rotation * Vector3::Forward * (speed / 2));
}

void PortalMirror::Describe(Description<PortalMirror>& gate) {
    gate.Fields<&PortalMirror::destinationPortal, &PortalMirror::camera, &PortalMirror::sheet>();
}

void PortalMirror::OnCreate() { GameSession::begins.Listen(*this, &PortalMirror::BeginAnew); }

void PortalMirror::BeginAnew() { object.SetActive(GameSession::instance->isFreeMode); }

void PortalMirror::OnStart() {
    if (!destinationPortal) return Debug::LogError("the gate ", object.Path(), " leads nowhere");
    ShowView(*sheet, *destinationPortal->camera);
}

void PortalMirror::OnFrame() {
    if (destinationPortal) destinationPortal->camera->SetEnabled(IsInSight(*sheet));
}

void PortalMirror::OnTriggerEnter(Collider& other) {
    constexpr float before = 5; // metres from the other gate to where cars come out
    constexpr float gone = 10;  // metres; another part of the car has sent it off already
    const GameSession* const session = GameSession::instance.Get();
    NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    // A car is moved only where it is owned, and not in a replay.
    if (!destinationPortal || !car || !car->IsMine || (session && session->IsReplay)) return;
    if (Distance(car->object.Position(), object.Position()) > gone) return;
    const Object& exit = destinationPortal->object;
    SendOn(*car, {exit.Position() + exit.Forward() * before, exit.Rotation()});
    if (AudioSource* const sound = exit.Get<AudioSource>()) sound->Play();
}
