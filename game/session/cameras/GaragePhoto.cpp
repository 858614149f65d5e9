#include "game/session/cameras/GaragePhoto.h"

#include "game/garage/CameraRotate.h"
#include "game/session/cameras/CameraFilters.h"
#include "platform/input/Input.h"

static const Register<DirectorGarage> registerDirectorGarage;

void DirectorGarage::Describe(Description<DirectorGarage>& screen) {
    using D = DirectorGarage;
    screen.Fields<&D::steps, &D::maxZoomOut, &D::maxZoomIn>();
    screen.Messages<&D::ZoomIn, &D::ZoomOut>();
}

void DirectorGarage::OnStart() {
    EffectsManager::ResetAll();
    if (!CameraRotate::instance) return;
    targetCam = CameraRotate::instance->cameraObject;
    lastZ = wantedZ = targetCam->LocalPosition().z;
}

void DirectorGarage::Zoom(float by) {
    const float step = std::abs(maxZoomIn - maxZoomOut) / float(steps);
    wantedZ = std::clamp(wantedZ + by * step, maxZoomOut, maxZoomIn);
}

void DirectorGarage::OnFrame() {
    if (!targetCam) return;
    if (Input::Scroll() != 0) Zoom(Input::Scroll());
    Vector3 place = targetCam->LocalPosition();
    place.z += (wantedZ - place.z) * (1 - std::exp(-8 * Time::RealDelta()));
    targetCam->SetLocalPosition(place);
}

void DirectorGarage::OnDestroy() {
    EffectsManager::ResetAll();
    if (!targetCam) return;
    const Vector3 place = targetCam->LocalPosition();
    targetCam->SetLocalPosition({place.x, place.y, lastZ});
}
