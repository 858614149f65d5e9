#include "game/cars/cameras/CamSmoothFollow.h"

#include "game/cars/cameras/CameraMath.h"
#include "game/cars/cameras/CameraObstruct.h"
#include "game/cars/physics/CarControl.h"
#include "game/core/Playing.h"
#include "platform/physics/Gravity.h"

static const Register<CamSmoothFollow> registerCamSmoothFollow;

void CamSmoothFollow::Describe(Description<CamSmoothFollow>& follow) {
    using F = CamSmoothFollow;
    follow.Fields<&F::target, &F::distance, &F::height, &F::targetHeightRatio, &F::heightDamping, &F::rotationDamping,
                  &F::velocityDamping, &F::followVelocity>();
}

Vector3 CamSmoothFollow::Aim() const {
    const CarControl* const car = target->Get<CarControl>();
    const Object& middle = car && car->CenterOfMass ? *car->CenterOfMass : *target;
    return middle.Position() + Gravity::UpAt(middle.Position()) * (height * targetHeightRatio);
}

Quaternion CamSmoothFollow::ViewFrom(const Vector3& eye) const {
    return Quaternion::Look(Aim() - eye, Gravity::UpAt(target->Position()));
}

void CamSmoothFollow::OnLateFrame() {
    if (!target) return;
    if (!target->Get<CarControl>()) return Debug::LogError("control is null ");
    const Vector3 point = Aim(), car = target->Position();
    const Quaternion upright = Gravity::UprightAt(car), level = upright.Inverse(); // to think of the ground as level
    constexpr float near = 3; // metres; so far a car goes that is only put on its wheels
    const bool staysNear = !reset && Distance(point, lastPoint) < near;
    WatchTravel(point, level);

    constexpr float lag = 2;       // metres above or below: a car that jumps down a dune stays near
    constexpr float farthest = 40; // metres: when the car has gone through a gate the view is there at once, too
    const bool isThere = !std::exchange(cuts, false) && Distance(object.Position(), point) < farthest;
    const float seconds = Playing::UnslowedDelta();
    const auto share = [&](float damping) { return isThere ? ShareOfWay(damping, seconds) : 1; };
    const float yaw = (level * object.Rotation()).ToEuler().y;
    const float turn = DeltaAngle(yaw, wantedYaw) * share(rotationDamping);
    const float newYaw = yaw + (isThere ? CalmTurn(turn, turnSpeed, seconds) : turn);
    const float before = (level * (object.Position() - car)).y;
    Vector3 fromPoint = Quaternion::AngleAxis(newYaw, Vector3::Up) * Vector3::Forward * -distance;
    const float rise = staysNear ? ShareOfWay(heightDamping, seconds) : share(heightDamping);
    fromPoint.y = std::clamp(Lerp(before, height, rise), height - lag, height + lag) - (level * (point - car)).y;
    const Vector3 eye = point + upright * fromPoint;
    object.SetWorldPose({eye, ViewFrom(eye)});
    CameraObstruct::AvoidObst(eye, point, (level * (point - car)).y);
}

void CamSmoothFollow::WatchTravel(const Vector3& point, const Quaternion& level) {
    constexpr float tooFast = 150; // m/s: the car was put somewhere else
    constexpr float slow = 5;      // m/s: so a car rolls back from a wall, or out of a spin, in a forward gear
    const float seconds = Playing::UnslowedDelta();
    if (seconds <= 0) return;
    const Vector3 moved = level * (point - std::exchange(lastPoint, point)), way = Horizontal(moved);
    const Quaternion heading = level * target->Rotation();
    if (std::exchange(reset, false) || cuts || way.Length() > tooFast * seconds) {
        wantedYaw = heading.ToEuler().y;
        velocity = heading * Vector3::Forward * 2;
        turnSpeed = 0;
    } else if (way.Length() > seconds) { // a car that stands doesn't turn the view
        const float direction = Playing::Now().speed < 0 ? -1 : 1;
        Vector3 travel = way * (direction / seconds);
        const Vector3 ahead = Horizontal(heading * Vector3::Forward).Normalized();
        const CarControl& car = *target->Get<CarControl>();
        const bool rolls = car.gearInput < 0 || car.Speed() < slow; // slow motion doesn't make it roll
        const bool isBacking = rolls && Dot(travel, ahead) < 0;
        backedFor = isBacking ? backedFor + seconds : 0;
        if (isBacking && backedFor < patience) travel = ahead * travel.Length();
        velocity += (travel - velocity) * ShareOfWay(velocityDamping, seconds);
        wantedYaw = Heading(velocity);
    }
    if (!followVelocity) wantedYaw = heading.ToEuler().y;
}
