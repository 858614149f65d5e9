#include "game/cars/cameras/CamSmoothFollow.h"

#include "game/cars/cameras/CameraMath.h"
#include "game/cars/cameras/CameraObstruct.h"
#include "game/cars/physics/CarControl.h"
#include "game/core/Playing.h"

static const Register<CamSmoothFollow> registerCamSmoothFollow;

void CamSmoothFollow::Describe(Description<CamSmoothFollow>& follow) {
    using F = CamSmoothFollow;
    follow.Fields<&F::target, &F::distance, &F::height, &F::targetHeightRatio, &F::heightDamping, &F::rotationDamping,
                  &F::velocityDamping, &F::followVelocity>();
}

Vector3 CamSmoothFollow::Aim() const {
    const CarControl* const car = target->Get<CarControl>();
    const Object& middle = car && car->CenterOfMass ? *car->CenterOfMass : *target;
    return middle.Position() + Vector3::Up * (height * targetHeightRatio);
}

void CamSmoothFollow::OnLateFrame() {
    if (!target) return;
    if (!target->Get<CarControl>()) return Debug::LogError("control is null ");
    const Vector3 point = Aim();
    WatchTravel(point);

    constexpr float lag = 2;       // metres above or below: a car that jumps down a dune stays near
    constexpr float farthest = 40; // metres: when the car has gone through a gate the view is there at once, too
    const bool isThere = Distance(object.Position(), point) < farthest;
    const auto share = [&](float damping) { return isThere ? ShareOfWay(damping, Time::RealDelta()) : 1; };
    const float yaw = object.Rotation().ToEuler().y;
    const float turn = DeltaAngle(yaw, wantedYaw) * share(rotationDamping);
    const float newYaw = yaw + (isThere ? CalmTurn(turn, turnSpeed, Time::RealDelta()) : turn);
    Vector3 eye = point - Quaternion::AngleAxis(newYaw, Vector3::Up) * Vector3::Forward * distance;
    const float level = target->Position().y + height;
    eye.y = std::clamp(Lerp(object.Position().y, level, share(heightDamping)), level - lag, level + lag);
    object.SetWorldPose({eye, Quaternion::Look(point - eye)});
    CameraObstruct::AvoidObst(eye, point, height * targetHeightRatio);
}

void CamSmoothFollow::WatchTravel(const Vector3& point) {
    constexpr float tooFast = 150; // m/s: the car was put somewhere else
    const float seconds = Time::RealDelta();
    if (seconds <= 0) return;
    const Vector3 way(point.x - lastPoint.x, 0, point.z - lastPoint.z);
    lastPoint = point;
    if (std::exchange(reset, false) || way.Length() > tooFast * seconds) {
        wantedYaw = target->Rotation().ToEuler().y;
        velocity = target->Forward() * 2;
        turnSpeed = 0;
    } else if (way.Length() > seconds) { // a car that stands doesn't turn the view
        const float direction = Playing::Now().speed < 0 ? -1 : 1;
        Vector3 travel = way * (direction / seconds);
        const bool isBacking = target->Get<CarControl>()->gearInput < 0 && Dot(travel, target->Forward()) < 0;
        backedFor = isBacking ? backedFor + seconds : 0;
        if (isBacking && backedFor < patience) travel = -travel;
        velocity += (travel - velocity) * ShareOfWay(velocityDamping, seconds);
        wantedYaw = Heading(velocity);
    }
    if (!followVelocity) wantedYaw = target->Rotation().ToEuler().y;
}
