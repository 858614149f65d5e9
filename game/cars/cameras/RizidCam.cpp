#include "game/cars/cameras/RizidCam.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/CameraMath.h"
#include "platform/physics/Gravity.h"

static const Register<RizidCam> registerRizidCam;

void RizidCam::Describe(Description<RizidCam>& camera) {
    camera.Fields<&RizidCam::maxAngle, &RizidCam::spinning, &RizidCam::smoothTime, &RizidCam::maxSpeed>();
}

void RizidCam::OnStart() { views = object.GetInParents<CameraControl>(); }

void RizidCam::OnPhysicsStep() {
    if (!views || !views->Target) return;
    const float before = std::exchange(heading, AnglesOverGround(*views->Target).y);
    turn = DeltaAngle(before, heading);
}

void RizidCam::OnLateFrame() {
    if (!views || views->isDirectorMode || views->m_currCamera != CameraControl::Drift) {
        angle = angleSpeed = 0;
        return;
    }
    const float wanted = std::abs(turn) > spinning ? std::copysign(maxAngle, turn) : 0;
    angle = Spring(angle, wanted, angleSpeed, smoothTime, maxSpeed, Time::Delta());
    object.Turn(angle, Vector3::Up);
}
