#include "game/program/FreeCamera.h"

#include "platform/input/Input.h"

static const Register<FreeCamera> registerFreeCamera;

void FreeCamera::Describe(Description<FreeCamera>& camera) {
    camera.Fields<&FreeCamera::speed, &FreeCamera::degreesPerPixel>();
}

void FreeCamera::OnLateFrame() {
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
