#include "game/session/GameSession.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/LookAtCameras.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/physics/CarMain.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameManager.h"
#include "game/session/actions/CarActions.h"
#include "game/session/actions/SessionActions.h"
#include "game/session/hud/ConeSpreeManager.h"
#include "game/session/hud/TimedObject.h"

static const Register<GameSession> registerGameSession;

void GameSession::Describe(Description<GameSession>& session) {
    using G = GameSession;
    session.Fields<&G::mainCamera, &G::cameraControl, &G::styleGui, &G::xpAnimation, &G::coneSpree>();
    session.Messages<&G::SlowButtonClicked, &G::NosButtonClicked, &G::SmokeButtonClicked, &G::EffectButtonClicked,
                     &G::didDonut, &G::disableXpAnimation>();
}

void GameSession::Drive(Object& car) {
    playerCar = &car;
    carControl = car.Get<CarControl>();
    if (!carControl) return;
    if (NetworkRigidbody* const body = car.Get<NetworkRigidbody>()) cars = {body};
    gameStarted = true;
    WatchDriver(car);
    if (CarMain* const cars = object.Get<CarMain>()) {
        cars->Cars = {carControl};
        cars->SelectCar(*carControl);
    }
    if (RelayGUIInput* const relay = object.Get<RelayGUIInput>()) {
        relay->callStart();
        relay->enableControls = true;
    }
}

/// Holds the action until it is through: a restart empties the log meanwhile.
static Routine Apply(std::shared_ptr<GameAction> action, GameSession& session) { co_await action->Apply(session); }

void GameSession::Do(std::shared_ptr<GameAction> action) {
    if (GameManager::IsFullReplay) return;
    action->TimeStart = CurrentTime;
    action->TimeEnd = std::max(action->TimeEnd, CurrentTime);
    actions.push_back(action);
    StartRoutine(Apply(std::move(action), *this));
}

void GameSession::SetTime(float seconds) {
    auto action = std::make_shared<SetTimeAction>();
    action->GameTime = seconds;
    Do(std::move(action));
}

void GameSession::recordCarState(const NetworkRigidbody& car) {
    if (IsReplay || isGameOver || !gameStarted || gamePaused) return;
    auto state = std::make_shared<CarStateAction>(car);
    state->TimeStart = CurrentTime;
    state->TimeEnd = CurrentTime + recordInterval;
    actions.push_back(std::move(state));
}

void GameSession::OnFrame() {
    if (!IsReplay) CurrentTime += Time::Delta();
    ShowRunningTrick();
}

void GameSession::SlowButtonClicked() {
    isSlowMo = !isSlowMo;
    slowTimeScale = 0;
}
