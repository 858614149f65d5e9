#include "game/cars/cameras/CameraUtilities.h"

static const Register<MiniMap> registerMiniMap;
static const Register<CameraHeight> registerCameraHeight;

void MiniMap::Describe(Description<MiniMap>& map) {
    using M = MiniMap;
    map.Fields<&M::target, &M::followTargetPosition, &M::followTargetRotation, &M::height>();
}

void MiniMap::OnLateFrame() {
    if (!target) return;
    if (followTargetPosition) object.SetPosition(target->Position() + Vector3::Up * height);
    if (followTargetRotation) object.SetRotation(Quaternion::Look(-Vector3::Up, target->Forward()));
}

void CameraHeight::Describe(Description<CameraHeight>& camera) { camera.Fields<&CameraHeight::height>(); }
