#include "game/cars/cameras/CameraControl.h"

#include "game/cars/cameras/CamSmoothFollow.h"
#include "game/cars/cameras/CameraObstruct.h"
#include "game/cars/cameras/CarCameras.h"
#include "game/cars/cameras/LookAtCameras.h"
#include "game/cars/cameras/MovingMounts.h"
#include "game/cars/physics/CarControl.h"
#include "platform/render/Camera.h"

static const Register<CameraControl> registerCameraControl;

void CameraControl::Describe(Description<CameraControl>& control) {
    using C = CameraControl;
    control.Fields<&C::Target, &C::Target2, &C::MapCamera, &C::DefaultCamera>();
    control.Messages<&C::Next, &C::SwitchTo, &C::SwitchToDefaultCam, &C::SwitchToDashCam, &C::SwitchToEndCam,
                     &C::SwitchToPathLook, &C::ToggleMap, &C::ResetCamera, &C::DisableCamera, &C::EnableLastCamera>();
}

void CameraControl::SetUp() {
    if (std::exchange(isSetUp, true)) return;
    camera = object.GetInChildren<Camera>();
    const std::vector<CamSmoothFollow*> chases = object.GetAllInChildren<CamSmoothFollow>();
    m_scrSmoothFollow = chases.empty() ? nullptr : chases.front();
    driftView = chases.empty() ? nullptr : chases.back();
    m_scrSmoothLookAtFromPos = object.Get<CamSmoothLookAtFromPos>();
    dashView = object.Get<CamFixTo>();
    fixedView = object.Get<CamSmoothLookAt>();
    views = {m_scrSmoothFollow.Get(), m_scrSmoothLookAtFromPos.Get(), dashView.Get(), fixedView.Get(), driftView.Get()};
    if (m_scrSmoothLookAtFromPos) usualConeCamY = m_scrSmoothLookAtFromPos->positionY;
    m_currCamera = DefaultCamera;
    UpdateTarget();
    ResetCamera();
    SetView(m_currCamera, true);
}

void CameraControl::OnFrame() {
    if (isDirectorMode) return;
    if (Target.Get() != lastTarget.Get()) UpdateTarget();
    const CamSmoothLookAtFromPos* const cone = m_currCamera == Cone ? m_scrSmoothLookAtFromPos.Get() : nullptr;
    if (cone && !cone->GetTarget()) SwitchToDefaultCam(); // what it looked at has gone, and it would stay there
}

void CameraControl::UpdateTarget() {
    SetUp();
    if (CarControl* const before = lastTarget ? lastTarget->Get<CarControl>() : nullptr)
        before->wasMoved.StopListening(*this);
    lastTarget = Target;
    if (auto* const mount = MapCamera ? MapCamera->object.GetInParents<MoveCameraToCharacter>() : nullptr)
        mount->Target = Target;
    carCameras = Target ? Target->Get<CarCameras>() : nullptr;
    if (!carCameras) return;
    if (CarControl* const car = Target->Get<CarControl>()) car->wasMoved.Listen(*this, &CameraControl::Cut);
    for (CamSmoothFollow* chase : {m_scrSmoothFollow.Get(), driftView.Get()}) {
        if (!chase) continue;
        chase->target = Target;
        chase->distance = carCameras->viewDistance;
        chase->height = carCameras->viewHeight;
        chase->rotationDamping = carCameras->viewDamping;
        chase->reset = true;
    }
    if (dashView) dashView->Pos = carCameras->DriverFront;
    if (fixedView) fixedView->target = carCameras->CameraLookAtPoint;
    if (CamSmoothLookAtFromPos* const view = m_scrSmoothLookAtFromPos.Get()) {
        view->pos = Target;
        view->positionY = carCameras->overrideConeCamY != -1 ? carCameras->overrideConeCamY : usualConeCamY;
        if (Target2) {
            const CarCameras* const other = Target2->Get<CarCameras>();
            view->pos = carCameras->CameraLookAtPoint;
            view->positionZ = -carCameras->viewDistance;
            view->positionY = carCameras->viewHeight / 2;
            view->SetTarget(other && other->CameraLookAtPoint ? other->CameraLookAtPoint.Get() : Target2.Get());
        }
    }
    if (!Target2 && m_currCamera == Drift) SwitchTo(DefaultCamera);
}

// ---- Switching ----

void CameraControl::SetView(int view, bool on) {
    if (views[view]) views[view]->SetEnabled(on);
}

void CameraControl::Show(int view) {
    SetView(m_currCamera, false);
    m_currCamera = view;
    SetView(view, !isDirectorMode);
    CameraObstruct::Clear();
}

void CameraControl::Cut() {
    if (CameraView* const view = views[m_currCamera].Get()) view->cuts = true;
    CameraObstruct::Clear();
}

void CameraControl::SwitchTo(int view) {
    SetUp();
    if (isDirectorMode || !carCameras) return;
    if (view >= 0 && view < ViewCount) Show(view);
}

void CameraControl::Next() {
    SetUp();
    if (isDirectorMode) return;
    didSwitched = true;
    Show((m_currCamera + 1) % ViewCount);
    if (m_currCamera == Cone && !(m_scrSmoothLookAtFromPos && m_scrSmoothLookAtFromPos->GetTarget())) Show(Dash);
}

void CameraControl::SwitchToEndCam(Object* winner) {
    if (!winner || isDirectorMode) return;
    SwitchTo(Fixed);
    const CarCameras* const cameras = winner->Get<CarCameras>();
    if (!fixedView) return;
    fixedView->target = cameras && cameras->CameraLookAtPoint ? cameras->CameraLookAtPoint.Get() : winner;
    fixedView->FindClearPlace();
}

void CameraControl::SwitchToPathLook() {
    if (!didSwitched) SwitchTo(Cone);
}

void CameraControl::ToggleMap() {
    if (MapCamera) MapCamera->SetEnabled(!MapCamera->IsEnabled());
}

void CameraControl::ResetCamera() {
    SetUp();
    for (int view = 0; view < ViewCount; ++view) SetView(view, false);
}

void CameraControl::Reset() {
    ResetCamera();
    didSwitched = false;
    m_currCamera = DefaultCamera;
}

void CameraControl::DisableCamera() {
    isDirectorMode = true;
    ResetCamera();
    CameraObstruct::Clear();
}

Object& CameraControl::Outside() {
    Object* const behind = m_currCamera == Dash && Target ? Target->FindChild("ExternalCam2") : nullptr;
    return behind ? *behind : camera ? camera->object : object;
}

bool CameraControl::IsSeen() const { return !isDirectorMode && camera && camera->object.IsActive(); }

void CameraControl::EnableLastCamera() {
    SetUp();
    isDirectorMode = false;
    SetView(m_currCamera, true);
    Cut(); // the way back would lead through walls and trees
}
