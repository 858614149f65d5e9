#include "game/cars/physics/CarMain.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/CarCameras.h"
#include "game/cars/input/InputSmoothing.h"
#include "game/cars/physics/CarSettings.h"
#include "game/core/audio/VolumeControl.h"
#include "game/session/GameSession.h"
#include "platform/input/Input.h"

static const Register<CarMain> registerCarMain;

void CarMain::Describe(Description<CarMain>& cars) {
    using C = CarMain;
    cars.Fields<&C::Cars, &C::speed, &C::respawnTime>();
    cars.Messages<&C::Reset>();
}

// ---- The player's car ----

void CarMain::SelectCar(CarControl& car) {
    CameraControl* const cameras = GameSession::instance ? GameSession::instance->cameraControl.Get() : nullptr;
    if (cameras) {
        const CarCameras* const before = selected ? selected->object.Get<CarCameras>() : nullptr;
        if (before) cameras->Target2 = before->CameraLookAtPoint;
        cameras->Target = &car.object;
    }
    selected = &car;
    if (CarSettings* settings = car.object.Get<CarSettings>()) settings->bypassABS = false;
}

void CarMain::DisableCar(CarControl& car) {
    car.motorInput = 0;
    car.brakeInput = 1;
    car.readUserInput = false;
    if (CarSettings* settings = car.object.Get<CarSettings>()) settings->bypassABS = true;
}

void CarMain::resetCar(const Pose& place) {
    if (!selected) return;
    const float height = selected->object.Position().y + 1.6f;
    selected->PutDown({{place.position.x, height, place.position.z}, place.rotation});
}

void CarMain::ResetByKey() {
    if (!selected || Time::Now() < lastReset + respawnTime || selected->Speed() >= 0.5f) return;
    selected->object.Send("ResetCarNew", {}, Object::Receiver::Required);
    lastReset = Time::Now();
}

// ---- Time ----

void CarMain::SetTimeScale(float scale) {
    if (timeScale) timeScale->Set(scale);
}

/// Time slows down softly and speeds up softly, but jumps where it would have to go the other way.
void CarMain::EaseTime() {
    constexpr float slowTime = 0.25f;
    GameSession& session = *GameSession::instance;
    session.slowTimeScale = std::min(session.slowTimeScale + speed * Time::RealDelta(), 1.0f);
    const float now = Time::Scale(), wanted = session.isSlowMo ? slowTime : Settings::DirectorTimeScale;
    const bool isSoft = session.isSlowMo ? wanted < now : wanted > now;
    const float left = isSoft ? LeftOfWay(1 - session.slowTimeScale, Time::RealDelta()) : 0;
    SetTimeScale(wanted + (now - wanted) * left);
}

void CarMain::OnFrame() {
    GameSession* const session = GameSession::instance.Get();
    if (!session) return;
    if (Input::WentDown(Key::T)) session->SlowButtonClicked();
    if (session->gamePaused || session->IsReplay) return; // which has a pace of its own
    EaseTime();
    if (session->gameStarted && Input::WentDown(Key::Return)) ResetByKey(); // before that it skips the intro
}
