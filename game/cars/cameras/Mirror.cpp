#include "game/cars/cameras/Mirror.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/session/GameSession.h"
#include "game/world/graphics/GraphicsSettings.h"
#include "platform/render/Camera.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UITexture.h"

static const Register<RearMirror> registerRearMirror;

void RearMirror::Describe(Description<RearMirror>& mirror) {
    using M = RearMirror;
    mirror.Fields<&M::cameraControl, &M::left, &M::middle, &M::right, &M::sideShare, &M::place>();
}

void RearMirror::OnStart() {
    camera = object.Get<Camera>();
    if (!camera || !middle) throw std::runtime_error("a mirror needs a Camera, and a UITexture to show it");
    const auto show = [&](const Ref<UITexture>& glass, float from, float to) {
        if (!glass) return;
        glass->texture = camera->Picture();
        glass->part = {{1 - from, 0}, {1 - to, 1}}; // left is left, as in any mirror
    };
    show(left, 0, sideShare);
    show(middle, sideShare, 1 - sideShare);
    show(right, 1 - sideShare, 1);
}

void RearMirror::OnLateFrame() {
    const GameSession* const session = GameSession::instance.Get();
    const Object* const car = session && !session->IsReplay ? session->playerCar.Get() : nullptr;
    const int view = cameraControl && cameraControl->IsSeen() ? cameraControl->m_currCamera : -1;
    const bool isShown =
        car && MobileSettings::isMirror && (view == CameraControl::Chase || view == CameraControl::Dash);
    camera->SetEnabled(isShown);
    middle->object.Parent()->SetActive(isShown);
    const bool hasRoom = UICamera::screenSize.x > 1.6f * UICamera::screenSize.y; // beside the map and the buttons
    for (const Ref<UITexture>& glass : {left, right})
        if (glass) glass->object.Parent()->SetActive(hasRoom);
    if (isShown) object.SetWorldPose({car->ToWorld(place), car->Rotation() * Quaternion::Euler({4, 180, 0})});
}
