#include "game/cars/cameras/CameraChangeNearPlane.h"

#include "game/core/Playing.h"
#include "platform/physics/Gravity.h"
#include "platform/render/Camera.h"

static const Register<CameraChangeNearPlane> registerCameraChangeNearPlane;

void CameraChangeNearPlane::Describe(Description<CameraChangeNearPlane>& plane) {
    using P = CameraChangeNearPlane;
    plane.Fields<&P::MinHeight, &P::MaxHeight, &P::MaxNearClip>();
}

void CameraChangeNearPlane::OnStart() {
    camera = object.Get<Camera>();
    if (!camera) throw std::runtime_error("there is no Camera whose near plane could move");
    oldNearClip = camera->nearest;
}

void CameraChangeNearPlane::OnLateFrame() {
    const Object* const car = Playing::Now().playerCar.Get();
    if (!car) return;
    const Vector3 fromCar = object.Position() - car->Position();
    const float height = std::floor(Dot(fromCar, Gravity::UpAt(car->Position())) - float(MinHeight));
    camera->nearest = Lerp(oldNearClip, MaxNearClip, Clamp01(height / float(MaxHeight)));
    camera->mirroring = 1 - Clamp01(height / float(MaxHeight - MinHeight));
}
