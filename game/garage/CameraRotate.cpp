#include "game/garage/CameraRotate.h"

#include "game/cars/cameras/CameraHeight.h"
#include "game/garage/GarageScenes.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/economy/CarsToWin.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/session/cameras/GaragePhoto.h"
#include "game/startup/NetworkChecker.h"
#include "game/startup/SplashPage.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/menus/GarageTutorial.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/widgets/Fades.h"
#include "platform/animation/Animation.h"
#include "platform/net/Rooms.h"
#include "platform/physics/Collider.h"
#include "platform/render/Camera.h"
#include "platform/render/Display.h"
#include "platform/render/Sky.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UITween.h"

static const Register<CameraRotate> registerCamera;
static const Register<GarageView> registerView;
static const Register<MirroredPlace> registerPlace;
static const Register<GaragePageButton> registerPageButton;

constexpr float usualTilt = 0.3f;

void GarageView::Describe(Description<GarageView>& view) {
    view.Fields<&GarageView::center, &GarageView::turn, &GarageView::side, &GarageView::distance>();
}

void CameraRotate::Describe(Description<CameraRotate>& camera) {
    using C = CameraRotate;
    camera.Fields<&C::rotateSpeed, &C::timeToResumeMove, &C::cameraHeight, &C::inOutAlphaTime, &C::guiObject,
                  &C::playButton>();
    camera.Messages<&C::EnableGUI, &C::DisableGUI, &C::ShowNumberPlateGUI, &C::ShowBuyNosGUI, &C::ShowBuySmokeGUI,
                    &C::ShowBuyEffectGUI, &C::ShowBuyAvatarGUI>();
}

void CameraRotate::OnCreate() {
    instance = this;
    arm = object.GetInChildren<Animation>();
    eye = object.GetInChildren<Camera>();
    cameraObject = &eye->object;
    usualAngle = eye->fieldOfView;
    own = {object.Rotation().ToEuler().y, usualTilt, object.Position(), cameraObject->LocalPosition()};
}

void CameraRotate::OnStart() {
    rspeed = rotateSpeed;
    sky = Object::FindFirst<Sky>();
    Animation::State& pose = (*arm)["UpDownCamera"];
    pose.speed = 0;
    pose.weight = 1;
    pose.isOn = true;
    LeaveOthers();
}

void CameraRotate::OnDisable() { UICamera::leftAndRightStart = true; }

void CameraRotate::OnFrame() {
    MakeRoom();
    ReadKeys();
    DisableRotating = std::max(DisableRotating - Time::Delta(), 0.0f);
    for (const Input::Touch& touch : Input::Touches()) Follow(touch);
    TurnByItself();
    Stand();
}

// ---- What stands in front of the car ----

/// Who looks at his car needs no rooms, unless he is on his way into one.
static void LeaveLobby() {
    const bool isWatched = GuiManager::HasScreen() || RoomJoiner::IsOnTheWay();
    if (!isWatched && Rooms::Client().State() == RoomState::InLobby) Rooms::Client().Disconnect();
}

/// The services of a neighbour with whom he has driven know neither his friends nor his club, which he may want to see
/// at once.
void CameraRotate::LeaveOthers() {
    const bool isAmongThem = Rooms::AreWeInside() || RoomJoiner::IsOnTheWay();
    if (NetworkChecker::IsVisiting() && !isAmongThem) NetworkChecker::Instance->GoHome();
    constexpr float patience = 10; // seconds; the next page may want the lobby, too
    CallLater(patience, LeaveLobby);
}

void CameraRotate::EnableGUI() {
    LeaveOthers();
    GuiManager::ClearGui();
    if (std::exchange(inputEnabled, true)) return;
    FadeInOutWidgets::showHideGO(guiObject.Get(), true, inOutAlphaTime);
    GaragePanelAnimation::Slide(true);
}

void CameraRotate::DisableGUI() {
    if (!std::exchange(inputEnabled, false)) return;
    FadeInOutWidgets::showHideGO(guiObject.Get(), false, inOutAlphaTime);
}

void CameraRotate::MakeRoom() {
    const bool isCovered = GuiManager::HasScreen();
    if (isCovered && !wasCovered && !inputEnabled) Dialogs::DestroyLastLabel(); // how to bring the buttons back
    if (isCovered) DisableGUI();
    else if (ProgressLoadingLevel::IsOnItsWay()) return; // what comes back now would hear clicks
    else if (wasCovered && !inputEnabled) EnableGUI();
    wasCovered = isCovered;
}

void CameraRotate::Toggle() {
    Dialogs::DestroyLastLabel();
    if (!inputEnabled) return EnableGUI();
    DisableGUI();
    GaragePanelAnimation::Slide(false);
    Dialogs::Show("GarageAlone");
}

void CameraRotate::ShowPage(const std::string& screen) {
    if (GuiManager::peek_gui(screen)) return; // the button still hears a double click while it fades
    if (GuiManager::HasScreen()) return GuiManager::ClearGui();
    if (InstantiateCars::Selected() && !InstantiateCars::IsCarLocked()) page = GuiManager::SetGui(screen);
}

void GaragePageButton::Describe(Description<GaragePageButton>& button) {
    button.Fields<&GaragePageButton::message>();
    button.Messages<&GaragePageButton::OnClick>();
}

void GaragePageButton::OnClick() {
    if (!DirectorGarage::instance && CameraRotate::instance) CameraRotate::instance->object.Send(message);
}

// ---- What the player does ----

bool CameraRotate::IsCovered() {
    return GuiManager::IsOpen() || ProgressLoadingLevel::IsOnItsWay() || SplashPage::instance;
}

/// He drives the car, or wins it with the next film.
bool CameraRotate::PressMainButton() {
    const WinCarButton* const win = WinCarButton::Instance.Get();
    return (playButton && UICamera::PressByKey(*playButton)) || (win && UICamera::PressByKey(*win->button));
}

void CameraRotate::ReadKeys() {
    UICamera::leftAndRightStart = IsCovered() && !ShowTutorial::IsVisible;
    if (IsCovered()) lastCovered = Time::RealNow();
    UIGridSelected* const cars = InstantiateCars::Grid();
    if (IsCovered() || !cars) return;
    if (!UICamera::ShowsFocus()) UICamera::Select(nullptr); // Return means the main button, whatever was clicked
    const bool left = Input::TakeAny({Key::LeftArrow, Key::JoystickButton13});
    const bool right = Input::TakeAny({Key::RightArrow, Key::JoystickButton14});
    if (UIArea::rightToLeft ? right : left) cars->GoBack(true);
    else if (left || right) cars->GoNext(true);
    else if (Input::TakeAny({Key::Return, Key::JoystickButton0}) && !RoomJoiner::IsOnTheWay()) {
        if (!inputEnabled || !PressMainButton()) Toggle();
    }
}

void CameraRotate::Follow(const Input::Touch& touch) {
    constexpr float tap = 10; // pixels that a finger may slip
    constexpr float degreesPerPixel = 0.1f, tiltPerPixel = 0.001f;
    using Phase = Input::Touch::Phase;
    if (touch.phase == Phase::Began && !finger) finger = touch;
    if (!finger || touch.finger != finger->finger) return;
    if (touch.phase == Phase::Ended) {
        const bool isTap = Distance(finger->position, touch.position) <= tap;
        finger.reset();
        if (isTap) Tap(touch.position);
    } else if (DisableRotating <= 0 && (!GuiManager::HasScreen() || DirectorGarage::instance)) {
        own.turn += touch.move.x * degreesPerPixel * (UIArea::rightToLeft ? -1 : 1);
        own.tilt = Clamp01(own.tilt + touch.move.y * tiltPerPixel);
        pauseMoveTime = timeToResumeMove;
    }
}

/// What lies under the finger opens its page. The second click of a hasty player, who has just closed something, means
/// nothing here.
void CameraRotate::Tap(const Vector2& pixel) {
    constexpr double haste = 0.4; // seconds
    if (IsCovered() || Time::RealNow() - lastCovered < haste) return;
    const Camera::Ray ray = eye->RayThrough(pixel);
    const auto hit = Physics::Raycast(ray.from, ray.direction, eye->farthest);
    GaragePageButton* const thing = hit ? hit->collider->object.Get<GaragePageButton>() : nullptr;
    if (thing) thing->OnClick();
    else Toggle();
}

void CameraRotate::TurnByItself() {
    constexpr float gain = 0.01f; // degrees a second, each second
    if (finger || page) rspeed = 0;
    else if (pauseMoveTime > 0) pauseMoveTime -= Time::Delta();
    else {
        if (rspeed < rotateSpeed) rspeed += gain * Time::Delta();
        own.turn += rspeed * Time::Delta();
    }
}

// ---- Where it stands ----

void CameraRotate::LookAt(const Object& car) {
    const CameraHeight* const height = car.Get<CameraHeight>();
    own.center.y = height ? height->height : cameraHeight;
}

/// The car stands between the columns of the main screen, which leave less room on narrow screens. The halls have no
/// room to step back, so the camera sees so much more to all sides.
static float Widening() {
    constexpr float columns = 500, usualRoom = 1280 - columns;
    const float room = 720 * UICamera::screenSize.x / UICamera::screenSize.y - columns;
    constexpr float widest = 1.6f;
    return room > 0 ? std::clamp(usualRoom / room, 1.0f, widest) : widest;
}

/// Arabic has the car on the other side, and so it has the camera and its light.
void CameraRotate::Stand() {
    const float wider = Widening();
    const bool isUpright = UICamera::screenSize.x < UICamera::screenSize.y; // there the page leaves room below
    constexpr float higher = 0.6f; // metres, so that the car stands lower there
    eye->fieldOfView = 2 * RadiansToDegrees * std::atan(wider * std::tan(DegreesToRadians * usualAngle / 2));
    const GuiElement* const screen = GuiManager::peek_gui();
    const GarageView* const view =
        screen && screen->guiObj ? screen->guiObj->Get<GarageView>() : Object::FindFirst<GarageView>();
    if (view)
        wanted = {own.turn + DeltaAngle(own.turn, view->turn),
                  usualTilt,
                  own.center + view->center,
                  {isUpright ? 0 : view->side * wider, own.eye.y + (isUpright ? higher : 0), -view->distance}};
    constexpr float seconds = 0.5f;
    away = MoveTowards(away, view ? 1 : 0, Time::RealDelta() / seconds);

    const Display* const display = Display::Current();
    const bool canBlur = !display || display->quality.postProcess; // elsewhere it costs more than all else
    if (!DirectorGarage::instance) eye->look.sharpAt = view && canBlur ? view->distance : 0; // or the photographer's

    const float part = Eased(Ease::CubicOut, away), side = UIArea::rightToLeft ? -1 : 1;
    const Vector3 center = Lerp(own.center, wanted.center, part);
    const Vector3 place = Lerp({own.eye.x, own.eye.y, distance ? -*distance : own.eye.z}, wanted.eye, part);
    object.SetWorldPose(
        {{side * center.x, center.y, center.z}, Quaternion::Euler({0, side * Lerp(own.turn, wanted.turn, part), 0})});
    cameraObject->SetLocalPosition({side * place.x, place.y, place.z});
    Animation::State& pose = (*arm)["UpDownCamera"];
    pose.time = Lerp(own.tilt, wanted.tilt, part) * pose.length;
    if (sky) sky->daylight.sunDirection.x = std::copysign(sky->daylight.sunDirection.x, side);
}

void MirroredPlace::OnFrame() {
    if (std::exchange(isMirrored, UIArea::rightToLeft) == UIArea::rightToLeft) return;
    const Vector3 place = object.LocalPosition(), turn = object.LocalRotation().ToEuler();
    object.SetLocalPose({{-place.x, place.y, place.z}, Quaternion::Euler({turn.x, -turn.y, -turn.z})});
}
