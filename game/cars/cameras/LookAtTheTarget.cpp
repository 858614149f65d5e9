#include "game/cars/cameras/LookAtTheTarget.h"

#include "game/cars/cameras/CameraMath.h"

static const Register<LookAtTheTarget> registerLookAtTheTarget;

void LookAtTheTarget::Describe(Description<LookAtTheTarget>& pointer) {
    pointer.Fields<&LookAtTheTarget::target, &LookAtTheTarget::moveSpeed>();
}

void LookAtTheTarget::OnEnable() { point = target ? target->Position() : object.Position() + object.Forward(); }

void LookAtTheTarget::OnLateFrame() {
    if (!target) return;
    point = Lerp(point, target->Position(), ShareOfWay(moveSpeed, Time::RealDelta()));
    object.SetRotation(Quaternion::Look(point - object.Position()));
}
