#include "game/session/SessionIntro.h"

#include "game/cars/cameras/CamSmoothFollow.h"
#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/CameraObstruct.h"
#include "game/cars/input/RelayMoga.h"
#include "game/cars/input/WheelCtrl.h"
#include "game/cars/input/XInput.h"
#include "game/core/scene/Show.h"
#include "game/multiplayer/RoomKeys.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/GameSession.h"
#include "game/session/cameras/Director.h"
#include "platform/input/Input.h"
#include "platform/net/Rooms.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Physics.h"
#include "platform/ui/UICamera.h"

static const Register<SessionIntro> registerSessionIntro;

void SessionIntro::Describe(Description<SessionIntro>& intro) {
    using S = SessionIntro;
    intro.Fields<&S::tTime, &S::readingTime, &S::camStartPosition, &S::CameraButton, &S::pauseButton, &S::sprite3,
                 &S::sprite2, &S::sprite1, &S::spriteGo>();
    intro.Messages<&S::StopFlyBy, &S::SessionStart>();
}

// ---- Where it leads ----

/// A place about the car that the camera passes, as one sees it from above.
struct FlightPoint {
    float side = 0, distance = 0, height = 0; // degrees to the right of the view from behind; metres

    Vector3 From(const Object& car) const {
        const Quaternion heading = Quaternion::AngleAxis(car.Rotation().ToEuler().y + side, Vector3::Up);
        return car.Position() + Vector3::Up * height - heading * Vector3::Forward * distance;
    }
};

static FlightPoint Between(const FlightPoint& start, const FlightPoint& end, float share) {
    return {Lerp(start.side, end.side, share), Lerp(start.distance, end.distance, share),
            Lerp(start.height, end.height, share)};
}

constexpr int Views = 20; // looked at along the way

/// From how many of them the car can be seen.
static int ClearViews(const Object& car, const FlightPoint& start, const FlightPoint& end) {
    const LayerMask walls = AllGround() | MaskOf("Default", "wall", "Buildings");
    int clear = 0;
    for (int view = 0; view < Views; ++view) {
        const Vector3 eye = Between(start, end, float(view) / Views).From(car),
                      roof = car.Position() + Vector3::Up * 2.5f;
        clear += !Physics::SphereCast(roof, 1.2f, eye - roof, Distance(roof, eye) + 2, {.layers = walls});
    }
    return clear;
}

static FlightPoint PointAt(const Object& car, const Vector3& place) {
    const Vector3 way = car.Position() - place;
    const float heading = Heading(way);
    return {DeltaAngle(car.Rotation().ToEuler().y, heading), Horizontal(way).Length(), -way.y};
}

/// The level's own place, unless the way from there leads through walls.
static FlightPoint ChooseStart(const Object& car, const Ref<Object>& levelStart, const FlightPoint& end) {
    FlightPoint best;
    int mostClear = -1;
    const auto consider = [&](const FlightPoint& start) {
        const int clear = ClearViews(car, start, end);
        if (clear > mostClear) best = start;
        mostClear = std::max(mostClear, clear);
    };
    if (levelStart) consider(PointAt(car, levelStart->Position()));
    for (const float distance : {34.0f, 22.0f, 12.0f})
        for (const float side : {140.0f, -140.0f, 100.0f, -100.0f, 60.0f, -60.0f})
            if (mostClear < Views) consider({side, distance, distance / 3});
    return best;
}

// ---- The flight ----

void SessionIntro::Init() {
    Debug::Log("Start");
    StopAllRoutines();
    Show(tutorialObject, false); // the player may begin again while he reads it
    tutorialObject = nullptr;
    const GameSession& session = *GameSession::instance;
    if (!session.cameraControl) return;
    session.cameraControl->ResetCamera();
    session.cameraControl->SetEnabled(false);
    CameraObstruct::Clear();
    if (camStartPosition) session.cameraControl->object.SetPosition(camStartPosition->Position());
}

void SessionIntro::StartFlyBy() {
    StopAllRoutines();
    Show(tutorialObject, true);
    if (tutorialObject) Show(GameSession::instance->skipIntroButton, false); // it has a button of its own
    Debug::Log("StartFlyBy");
    StartRoutine(Fly());
}

// It ends where the view from behind begins, so that one becomes the other unseen.
Routine SessionIntro::Fly() {
    const GameSession& session = *GameSession::instance;
    const Ref<Object> car = session.playerCar;
    const Ref<CameraControl> views = session.cameraControl;
    if (!car || !views) {
        StopFlyBy();
        co_return;
    }
    Show(CameraButton, false);
    Show(pauseButton, false);
    views->Target = car;
    views->UpdateTarget();
    const Ref<CamSmoothFollow> chase = views->m_scrSmoothFollow;
    const FlightPoint end{0, chase->distance, chase->height};
    const FlightPoint start = ChooseStart(*car, camStartPosition, end);
    const float length = std::exchange(hasFlown, true) ? tTime / 5 : tTime; // shorter for who begins again
    for (float passed = 0; passed < length && car && views; passed += Time::Delta()) {
        const float share = passed / length;
        const Vector3 eye = Between(start, end, share * (2 - share)).From(*car);
        views->object.SetWorldPose({eye, chase->ViewFrom(eye)});
        co_await NextFrame();
    }
    if (tutorialObject) {
        EnableCamera();
        if (readingTime <= 0) co_return;
        co_await Seconds(readingTime);
    }
    SessionStart();
}

bool SessionIntro::IsTutorialOpen() {
    const Object* const tutorial = Instance ? Instance->tutorialObject.Get() : nullptr;
    return tutorial && tutorial->IsActive();
}

void SessionIntro::SessionStart() { GameSession::instance->SessionStart(); }

void SessionIntro::StopFlyBy() {
    Show(tutorialObject, false);
    Debug::Log("StopFlyBy");
    StopAllRoutines();
    if (AnimationObject) AnimationObject->Send("EndAnimation");
    Show(GameSession::instance->skipIntroButton, false);
    Show(CameraButton, true);
    EnableCamera();
    if (!GameSession::instance->IsReplay) StartRoutine(Countdown());
}

/// In such a match all drivers see as much as each other.
static bool IsProMatch() { return Match::Running() && RoomKeys::ProMode.In(Rooms::Client().room.properties); }

void SessionIntro::EnableCamera() {
    GameSession& session = *GameSession::instance;
    if (!session.cameraControl) return;
    CameraControl& views = *session.cameraControl;
    const int view = views.didSwitched ? views.m_currCamera : views.DefaultCamera; // the tutorial tells how to switch
    views.Target = session.playerCar;
    views.UpdateTarget();
    views.SetEnabled(true);
    views.SwitchTo(view);
    session.isProMode = IsProMatch() && !session.isWatcher;
    if (RelayMoga* const pad = session.object.Get<RelayMoga>()) pad->isPro = session.isProMode;
    if (!session.isProMode) return;
    session.cameraControl->SwitchToDashCam();
    session.cameraControl->didSwitched = true; // and stays there
    Show(CameraButton, false);
}

/// Then he has read enough, unless his foot was there before the level appeared.
bool SessionIntro::StepsOnThrottle() {
    const RelayMoga* const pad = GameSession::instance->object.Get<RelayMoga>();
    const WheelCtrl* const wheel = GameSession::instance->object.Get<WheelCtrl>();
    const bool isDown = (pad && pad->forward > 0.5f) || (wheel && wheel->accelerator > 0.5f);
    return !std::exchange(isThrottleDown, isDown) && isDown;
}

void SessionIntro::OnFrame() {
    const GameSession& session = *GameSession::instance;
    if (UICamera* const view = object.Get<UICamera>()) view->isHidden = session.gamePaused;
    const Ref<Object>& skip = session.skipIntroButton;
    const bool canSkip = IsTutorialOpen() || (skip && skip->IsActive()), hasRead = StepsOnThrottle();
    if (!canSkip || !XInput::AreTheCars()) return;
    const bool isPressed = XInput::WentDown("Forward") || Input::TakeAny({Key::Return, Key::JoystickButton0});
    if (!hasRead && !isPressed) return;
    UICamera::Select(nullptr);
    SessionStart();
}

// ---- The countdown ----

void SessionIntro::ShowCounter(const Ref<Object>& shown) {
    for (const Ref<Object>& counter : {sprite3, sprite2, sprite1, spriteGo})
        if (counter) counter->SetActive(counter == shown && !Director::IsVisible);
}

void SessionIntro::ShowCountdown(float seconds) {
    const Ref<Object> counters[] = {sprite3, sprite2, sprite1, spriteGo};
    ShowCounter(seconds >= 0 && seconds < 4 ? counters[int(seconds)] : nullptr);
}

Routine SessionIntro::Countdown() {
    if (const Ref<Match> match = Match::Running()) co_await match->WaitForPlayers();
    for (float second = 0; second < 4; ++second) {
        ShowCountdown(second);
        if (second == 3) GameSession::instance->startGame();
        co_await Seconds(1);
    }
    HideCounters();
    StartClock();
}

void SessionIntro::StopCountdown() {
    StopAllRoutines();
    HideCounters();
}

void SessionIntro::StartClock() {
    Show(pauseButton, true);
    GameSession& session = *GameSession::instance;
    session.gameStarted = true;
    const bool isMatch = session.gameMode == GameSession::MultiplayerMode;
    if (session.gameMode == GameSession::FreeMode || session.gameMode == GameSession::PathMode) return;
    session.startTime = session.lastTime = isMatch ? Time::RealNow() : Time::Now();
    session.SetTime(session.gameTime);
}
