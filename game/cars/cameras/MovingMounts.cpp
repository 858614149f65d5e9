#include "game/cars/cameras/MovingMounts.h"

#include "game/cars/cameras/CameraMath.h"
#include "game/cars/cameras/CameraObstruct.h"
#include "game/core/Playing.h"

static const Register<CamLookAtTarget> registerCamLookAtTarget;
static const Register<CamLookAtPath> registerCamLookAtPath;
static const Register<MoveCameraToCharacter> registerMoveCameraToCharacter;

void CamLookAtTarget::Describe(Description<CamLookAtTarget>& mount) {
    using M = CamLookAtTarget;
    mount.Fields<&M::target, &M::distance, &M::height>();
}

void CamLookAtTarget::OnLateFrame() {
    if (target) object.SetWorldPose({target->Position() + Vector3(distance, height, distance), target->Rotation()});
}

void MoveCameraToCharacter::Describe(Description<MoveCameraToCharacter>& mount) {
    mount.Fields<&MoveCameraToCharacter::Target>();
}

void MoveCameraToCharacter::OnLateFrame() {
    if (Target) object.SetPosition(Target->Position());
}

void CamLookAtPath::Describe(Description<CamLookAtPath>& mount) {
    using M = CamLookAtPath;
    mount.Fields<&M::target, &M::lookTarget, &M::distance, &M::xSpeed, &M::ySpeed, &M::orbitDamping>();
}

void CamLookAtPath::OnEnable() {
    heading = lookTarget ? Heading(lookTarget->Forward()) : 0;
    OnLateFrame();
}

void CamLookAtPath::OnLateFrame() {
    if (!target || !lookTarget) return;
    const Quaternion turned = lookTarget->Rotation();
    sway = Lerp(sway, {turned.x * xSpeed, turned.y * ySpeed}, ShareOfWay(orbitDamping, Playing::UnslowedDelta()));
    const Quaternion view = Quaternion::Euler({sway.y, heading + sway.x, 0});
    const Vector3 middle = target->Position(), back = view * -Vector3::Forward;
    object.SetWorldPose({middle + back * CameraObstruct::Room(middle, back * distance), view});
}
