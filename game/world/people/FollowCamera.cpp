/*
 * Moves a camera rig after its target, once a frame when the other objects have moved. A
 * SmoothFollower each smooths the place, the direction of view and the angles of the axis; then
 * the camera itself goes in a straight line, within the rig, to the place chosen by m_cameraPlace.
 */
#include "game/world/people/FollowCamera.h"

#include "platform/render/MeshRenderer.h"

static const Register<BackFollowCamera> registerBackFollowCamera;

Vector3 SmoothFollower::Update(const Vector3& newTarget, float seconds) {
    if (seconds <= 0) return position;
    // The exchange stores the new target and hands back the former one, which gives the target's
    // speed since the last call.
    const Vector3 pace = (newTarget - std::exchange(targetPosition, newTarget)) / seconds;
    const float share = std::min(seconds / smoothingTime, 1.0f);
    // With a target at a steady 2 m/s and prediction 1, the speed settles at 2 when the gap is
    // zero; with prediction 0 it would trail by 2 m.
    velocity = velocity * (1 - share) + (newTarget + pace * prediction - position) * share;
    position += velocity * seconds;
    return position;
}

void BackFollowCamera::Describe(Description<BackFollowCamera>& camera) {
    using B = BackFollowCamera;
    camera.Fields<&B::target, &B::cameraAxis, &B::cameraObject, &B::cameraPos, &B::smoothingPosTime, &B::smoothPanTime,
                  &B::angOffset, &B::useBounds, &B::angleFollow>();
}

void BackFollowCamera::OnStart() {
    // Copied once, so later changes to these fields have no effect on the followers.
    follower.smoothingTime = acfollower.smoothingTime = smoothingPosTime;
    afollower.smoothingTime = smoothPanTime;
}

Vector3 BackFollowCamera::Goal() const {
    constexpr float edge = 10'000; // metres from the origin
    const MeshRenderer* const seen = useBounds ? target->GetInChildren<MeshRenderer>() : nullptr;
    const Vector3 middle = seen ? seen->object.ToWorld(seen->LocalBounds().Middle()) : target->Position();
    return middle.Length() < edge ? middle : target->Position(); // also when it is no number
}

void BackFollowCamera::OnLateFrame() {
    if (!target) return;
    object.SetPosition(follower.Update(Goal(), Time::Delta()));
    if (angleFollow)
        object.SetRotation(Quaternion::Look(afollower.Update(angOffset - target->Forward(), Time::Delta())));
    else if (cameraAxis) cameraAxis->SetRotation(Quaternion::Euler(acfollower.Update(angOffset, Time::Delta())));
    MoveCamera();
}

void BackFollowCamera::MoveCamera() {
    constexpr float pace = 10; // m/s
    // A negative place becomes a huge index here and is refused as well.
    if (!cameraObject || std::size_t(m_cameraPlace) >= cameraPos.size() || !cameraPos[std::size_t(m_cameraPlace)])
        return;
    const Vector3 start = cameraObject->LocalPosition();
    const Vector3 way = cameraPos[std::size_t(m_cameraPlace)]->LocalPosition() - start;
    const float step = Time::Delta() * pace, rest = way.Length();
    // At 0.02 s a step is 0.2 m. A shorter rest is taken whole, which lands exactly and avoids
    // dividing by zero on arrival.
    cameraObject->SetLocalPosition(rest > step ? start + way * (step / rest) : start + way);
}
