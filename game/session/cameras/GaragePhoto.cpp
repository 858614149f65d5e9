/*
 * Scrolling and the two zoom messages only move a wanted place along the camera's arm. Each frame
 * the garage's camera goes a share of the way left to it, and the sharpness is set for the
 * distance it has at that moment. The camera's own distance is handed back when the screen goes.
 */
#include "game/session/cameras/GaragePhoto.h"

#include "game/cars/cameras/CameraMath.h"
#include "game/garage/CameraRotate.h"
#include "game/session/cameras/CameraFilters.h"
#include "platform/input/Input.h"

static const Register<DirectorGarage> registerDirectorGarage;

void DirectorGarage::Describe(Description<DirectorGarage>& screen) {
    using D = DirectorGarage;
    screen.Fields<&D::steps, &D::maxZoomOut, &D::maxZoomIn, &D::sharpness>();
    screen.Messages<&D::ZoomIn, &D::ZoomOut>();
}

void DirectorGarage::OnStart() {
    EffectsManager::ResetAll();
    if (CameraRotate::instance) wantedZ = CameraRotate::instance->cameraObject->LocalPosition().z;
}

void DirectorGarage::Zoom(float by) {
    // With the defaults a step is 5.6 / 10 = 0.56 m: from -9.6 one step in leads to -9.04.
    const float step = std::abs(maxZoomIn - maxZoomOut) / float(steps);
    wantedZ = std::clamp(wantedZ + by * step, maxZoomOut, maxZoomIn);
}

void DirectorGarage::OnFrame() {
    CameraRotate* const camera = CameraRotate::instance.Get();
    if (!camera) return;
    if (Input::Scroll() != 0) Zoom(Input::Scroll());
    const float now = camera->cameraObject->LocalPosition().z;
    camera->distance = -Lerp(now, wantedZ, ShareOfWay(8, Time::RealDelta()));
    sharpness->KeepSharp(-now);
}

void DirectorGarage::OnDestroy() {
    EffectsManager::ResetAll();
    if (CameraRotate::instance) CameraRotate::instance->distance.reset();
}
