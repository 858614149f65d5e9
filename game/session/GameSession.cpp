#include "game/session/GameSession.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/LookAtCameras.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/physics/CarMain.h"

static const Register<GameSession> registerGameSession;

void GameSession::Describe(Description<GameSession>& session) {
    using G = GameSession;
    session.Fields<&G::mainCamera, &G::cameraControl>();
    session.Messages<&G::SlowButtonClicked, &G::NosButtonClicked, &G::SmokeButtonClicked, &G::EffectButtonClicked>();
}

void GameSession::Drive(Object& car) {
    playerCar = &car;
    carControl = car.Get<CarControl>();
    if (!carControl) return;
    if (CarMain* const cars = object.Get<CarMain>()) {
        cars->Cars = {carControl};
        cars->SelectCar(*carControl);
    }
    if (RelayGUIInput* const relay = object.Get<RelayGUIInput>()) {
        relay->callStart();
        relay->enableControls = true;
    }
}

void GameSession::SlowButtonClicked() {
    isSlowMo = !isSlowMo;
    slowTimeScale = 0;
}
