#include "game/cars/cameras/CameraName.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/core/Playing.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/hud/TimedObject.h"

static const Register<GetCurrentCameraName> registerGetCurrentCameraName;

void GetCurrentCameraName::Describe(Description<GetCurrentCameraName>& name) {
    using N = GetCurrentCameraName;
    name.Fields<&N::cameraControl>();
    name.Messages<&N::GetCameraName>();
}

void GetCurrentCameraName::GetCameraName() {
    const char* const names[] = {"Front cam", NetworkBall::MyBall ? "Ball cam" : "Cone cam", "Dash cam", "Fixed cam",
                                 "Vodod cam"};
    const int view = cameraControl ? cameraControl->m_currCamera : -1;
    const bool isKnown = view >= 0 && view < int(std::size(names));
    object.Get<TimerLabel>()->Set(isKnown ? Translations::Get(names[view]) : "");
}

void GetCurrentCameraName::OnFrame() {
    if (!cameraControl) return;
    const int view = cameraControl->m_currCamera;
    const bool isNew = std::exchange(named, view) != view, isOver = Playing::Now().isGameOver;
    if (isNew && cameraControl->didSwitched && !isOver) GetCameraName();
    else if (isNew || isOver) object.Get<TimerLabel>()->Set(""); // the game's own choice needs no name
}
