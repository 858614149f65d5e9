#include "game/world/objects/Portals.h"

#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "platform/audio/AudioSource.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "platform/render/MeshRenderer.h"

static const Register<PortalMirror> registerPortalMirror;

void PortalMirror::Describe(Description<PortalMirror>& gate) {
    gate.Fields<&PortalMirror::destinationPortal, &PortalMirror::camera, &PortalMirror::sheet>();
}

void PortalMirror::OnCreate() { GameSession::begins.Listen(*this, &PortalMirror::BeginAnew); }

void PortalMirror::BeginAnew() { object.SetActive(GameSession::instance->isFreeMode); }

void PortalMirror::OnStart() {
    if (!destinationPortal) return Debug::LogError("the gate ", object.Path(), " leads nowhere");
    Material* const view = sheet->OwnMaterial("portalSheet");
    view->kind = Material::Kind::Solid;
    view->color = Color::Black;
    view->glow = Color::White;
    view->glowStrength = 0.6f;
    view->textureScale = {1, -1}; // pictures of cameras begin at the bottom
    view->textureOffset = {0, 1};
    view->glowMap = destinationPortal->camera->Picture();
}

/// The other gate's view costs something only where somebody can see it.
void PortalMirror::OnFrame() {
    constexpr float inSight = 90; // metres
    const Camera* const eye = Camera::Main();
    if (!destinationPortal || !eye) return;
    const float ahead = eye->ToScreen(sheet->object.Position()).z;
    destinationPortal->camera->SetEnabled(ahead > -5 && ahead < inSight);
}

void PortalMirror::OnTriggerEnter(Collider& other) {
    constexpr float before = 5; // metres from the other gate to where cars come out
    constexpr float gone = 10;  // metres; another part of the car has sent it off already
    const GameSession* const session = GameSession::instance.Get();
    NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    if (!destinationPortal || !car || !car->IsMine || (session && session->IsReplay)) return;
    if (Distance(car->object.Position(), object.Position()) > gone) return;
    const Object& exit = destinationPortal->object;
    const float speed = car->rigidbody()->Velocity().Length();
    car->Teleport(exit.Position() + exit.Forward() * before, exit.Rotation());
    car->rigidbody()->SetVelocity(exit.Forward() * (speed / 2));
    if (AudioSource* const sound = exit.Get<AudioSource>()) sound->Play();
}
