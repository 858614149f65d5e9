#include "game/cars/cameras/Mirror.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/session/GameSession.h"
#include "game/world/level/GraphicsSettings.h"
#include "platform/render/Camera.h"
#include "platform/ui/UITexture.h"

static const Register<RearMirror> registerRearMirror;

void RearMirror::Describe(Description<RearMirror>& mirror) {
    using M = RearMirror;
    mirror.Fields<&M::cameraControl, &M::glass, &M::place>();
}

void RearMirror::OnStart() {
    camera = object.Get<Camera>();
    if (!camera || !glass) throw std::runtime_error("a mirror needs a Camera, and a UITexture to show it");
    glass->texture = camera->Picture();
    glass->part = {{1, 0}, {0, 1}}; // left is left, as in any mirror
}

void RearMirror::OnLateFrame() {
    if (!camera) return;
    const GameSession* const session = GameSession::instance.Get();
    const Object* const car = session && !session->IsReplay ? session->playerCar.Get() : nullptr;
    const int view = cameraControl && !cameraControl->isDirectorMode ? cameraControl->m_currCamera : -1;
    const bool isShown =
        car && MobileSettings::isMirror && (view == CameraControl::Chase || view == CameraControl::Dash);
    camera->SetEnabled(isShown);
    glass->object.Parent()->SetActive(isShown);
    if (isShown) object.SetWorldPose({car->ToWorld(place), car->Rotation() * Quaternion::Euler({4, 180, 0})});
}
