#include "game/session/cameras/ChangeTarget.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/cameras/CameraControl.h"
#include "game/session/GameSession.h"
#include "platform/net/NetworkView.h"
#include "platform/ui/UILabel.h"

static const Register<ChangeTarget> registerChangeTarget;

void ChangeTarget::Describe(Description<ChangeTarget>& change) {
    change.Fields<&ChangeTarget::targetName, &ChangeTarget::button>();
    change.Messages<&ChangeTarget::TargetNext>();
}

static std::vector<Object*> OthersCars() {
    std::vector<Object*> cars;
    for (const NetworkRigidbody* const car : NetworkRigidbody::all)
        if (!car->IsMine && !car->IsAI) cars.push_back(&car->object);
    return cars;
}

void ChangeTarget::TargetNext() {
    const std::vector<Object*> cars = OthersCars();
    const auto now = std::ranges::find(cars, Target.Get());
    const auto next = now == cars.end() ? cars.begin() : now + 1;
    if (next == cars.end()) SwitchToNormal();
    else LookAt(*next);
}

void ChangeTarget::LookAt(Object* car) {
    GameSession& session = *GameSession::instance;
    Target = car;
    session.UpdateLookAtTarget();
    const RoomPlayer* const owner = car->Get<NetworkView>()->Owner();
    targetName->text = owner ? owner->nickname : "";
    CameraControl& views = *session.cameraControl;
    const bool hasArrow = views.m_currCamera == CameraControl::Dash; // which shows where he is
    if (!hasArrow && views.m_currCamera != CameraControl::Cone) views.SwitchTo(CameraControl::Cone);
    view = views.m_currCamera;
}

void ChangeTarget::SwitchToNormal() {
    const GameSession& session = *GameSession::instance;
    Target = nullptr;
    targetName->text.clear();
    GameSession::instance->UpdateLookAtTarget();
    if (session.cameraControl->m_currCamera == CameraControl::Cone) session.cameraControl->SwitchToDefaultCam();
}

void ChangeTarget::OnFrame() {
    const GameSession& session = *GameSession::instance;
    button->SetActive(!session.isWatcher && !session.isProMode && !OthersCars().empty());
    const bool isSeen = Target && session.cameraControl->m_currCamera == view;
    if (!isSeen && !targetName->text.empty()) SwitchToNormal(); // he has left, or the player has changed his view
}
