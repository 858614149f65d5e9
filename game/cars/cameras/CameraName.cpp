#include "game/cars/cameras/CameraName.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/core/text/Translations.h"
#include "game/ui/widgets/UILabelAnimated.h"
#include "game/world/football/FootballGame.h"

static const Register<GetCurrentCameraName> registerGetCurrentCameraName;

void GetCurrentCameraName::Describe(Description<GetCurrentCameraName>& name) {
    using N = GetCurrentCameraName;
    name.Fields<&N::cameraControl, &N::seconds>();
    name.Messages<&N::GetCameraName>();
}

void GetCurrentCameraName::GetCameraName() {
    UILabelAnimated* const label = object.Get<UILabelAnimated>();
    if (!label) return;
    const bool isMatch = FootballGameController::IsMatch();
    const char* const names[] = {"Front cam", isMatch ? "Ball cam" : "Cone cam", "Dash cam", "Fixed cam", "Vodod cam"};
    const int view = cameraControl ? cameraControl->m_currCamera : -1;
    const bool isKnown = view >= 0 && view < int(std::size(names));
    label->SetText(isKnown ? Translations::Get(names[view]) : "");
    left = seconds;
}

void GetCurrentCameraName::OnFrame() {
    if (!cameraControl) return;
    const bool isNew = std::exchange(named, cameraControl->m_currCamera) != cameraControl->m_currCamera;
    if (isNew && cameraControl->didSwitched) return GetCameraName(); // the game's own choice needs no name
    const bool wasShown = left > 0;
    left -= Time::RealDelta();
    if (wasShown && left <= 0) object.Get<UILabelAnimated>()->SetText("");
}
