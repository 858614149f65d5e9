#include "game/program/FreeCamera.h"

#include "game/program/HeldCarInputs.h"
#include "platform/input/Input.h"

static const Register<FreeCamera> registerFreeCamera;

void FreeCamera::Describe(Description<FreeCamera>& camera) {
    camera.Fields<&FreeCamera::speed, &FreeCamera::degreesPerPixel>();
}

void FreeCamera::OnLateFrame() {
    const CarControl* const car = isFlying ? nullptr : PlayersCar();
    if (car) RideBehind(car->object);
    Fly();
}

void FreeCamera::RideBehind(const Object& car) {
    const Vector3 ahead = Vector3(car.Forward().x, 0, car.Forward().z).Normalized();
    const Vector3 eye = car.Position() - ahead * 6 + Vector3::Up * 2.2f;
    object.SetWorldPose({eye, Quaternion::Look(car.Position() + Vector3::Up - eye)});
}

void FreeCamera::Fly() {
    const Vector3 way(Input::Axis("Sideways"), Input::Axis("Upwards"), Input::Axis("Forwards"));
    const Vector2 turn = Input::IsDown(Key::Mouse1) ? Input::PointerMove() * degreesPerPixel : Vector2();
    speed = std::clamp(speed * std::exp2(Input::Scroll() / 2), 1.0f, 500.0f);
    if (way == Vector3() && turn == Vector2()) return;

    if (!isFlying) {
        const Vector3 angles = object.Rotation().ToEuler();
        heading = angles.y;
        pitch = DeltaAngle(0, angles.x);
    }
    isFlying = true;
    heading += turn.x;
    pitch = std::clamp(pitch - turn.y, -89.0f, 89.0f);
    object.SetRotation(Quaternion::Euler({pitch, heading, 0}));
    object.SetPosition(object.Position() + object.Rotation() * way * (speed * Time::RealDelta()));
}
