/*
 * OnFrame() chooses what is watched and keeps the label and the buttons up to date; OnLateFrame()
 * then places the camera rig. It reads the hands, smooths jumps of the target, and either keeps
 * the camera on an arm round the target or lets it fly freely. Once it flies, only Watch() brings
 * it back to the arm. While this screen holds the rig the usual cameras are off; they get it back
 * for the winner's view or when the screen is destroyed.
 */
#include "game/session/cameras/WatcherCamera.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/CameraMath.h"
#include "game/cars/cameras/CameraObstruct.h"
#include "game/cars/input/XInput.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/GameSession.h"
#include "game/session/cameras/CameraFilters.h"
#include "game/session/cameras/CameraHands.h"
#include "game/session/cameras/PhotoMode.h"
#include "platform/input/Input.h"
#include "platform/net/NetworkView.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UILabel.h"

static const Register<WatcherGui> registerWatcher;

void WatcherGui::Describe(Description<WatcherGui>& watcher) {
    using W = WatcherGui;
    watcher.Fields<&W::TargetLabel, &W::LikeButton, &W::hands, &W::sharpness>();
    watcher.Messages<&W::TogglePlayPause, &W::LikeClicked, &W::ToggleLens>();
}

// ---- Whom he watches ----

NetworkRigidbody* WatcherGui::Car() const { return Target ? Target->Get<NetworkRigidbody>() : nullptr; }

void WatcherGui::TogglePlayPause() {
    std::vector<Object*> all;
    if (Object* const cone = GameSession::instance->nextCone.Get()) all.push_back(cone);
    for (const NetworkRigidbody* const car : NetworkRigidbody::all)
        if (!car->IsAI) all.push_back(&car->object);
    if (all.empty()) return;
    const auto watched = std::ranges::find(all, Target.Get());
    // A target that is null or no longer in the list counts as the last one, so the round starts
    // again at the front. With a cone and cars A and B it goes cone, A, B, cone.
    const bool isLast = watched == all.end() || watched + 1 == all.end();
    Watch(isLast ? all.front() : *(watched + 1));
}

void WatcherGui::Watch(Object* target) {
    Target = target;
    // Heading, angle and distance stay, so the next target is seen from the same side. The
    // movement is cleared, or what is left of it could start a flight at once.
    flies = false;
    hands->moving = {};
}

/// He may call himself something else while he is watched.
void WatcherGui::ShowName() const {
    const RoomPlayer* const driver = Car() ? NetworkView::OwnerOf(*Target) : nullptr;
    TargetLabel->text = driver ? driver->nickname : Translations::Get("Cones");
}

void WatcherGui::LikeClicked() {
    const auto match = Match::Running();
    if (match && Car()) match->Like(*Car());
}

void WatcherGui::OnStart() { hands->ShowTips(true); }

void WatcherGui::ToggleLens() { sharpness->object.SetActive(!sharpness->object.IsActiveItself()); }

void WatcherGui::OnDestroy() {
    EffectsManager::ResetAll();
    UICamera::leftAndRightStart = true;
    const GameSession* const session = GameSession::instance.Get();
    CameraControl* const rig = session ? session->cameraControl.Get() : nullptr;
    // After a winner was shown the rig may have been given back already.
    if (rig && rig->isDirectorMode) rig->EnableLastCamera();
}

void WatcherGui::OnFrame() {
    const GameSession& session = *GameSession::instance;
    if (!session.isWatcher) return object.Destroy(); // he drives from now on
    object.Get<UICamera>()->isHidden = session.isGameOver || session.gamePaused || HideGuiButton::IsHidden();
    const bool watches = XInput::AreTheCars() && !session.isGameOver;
    UICamera::leftAndRightStart = !watches; // else the arrow would lead to a button
    // The keys are taken only while he watches; otherwise they are left for others to read.
    const bool wantsNext =
        watches && Input::TakeAny({Key::Space, Key::RightArrow, Key::JoystickButton0, Key::JoystickButton14});
    if (!Target || wantsNext) TogglePlayPause();
    ShowName();
    if (LikeButton) LikeButton->SetActive(Car() && Car()->likes == 0);
}

// ---- How he watches ----

constexpr float overRoof = 1.2f; // metres, from a car's place to where the camera looks

void WatcherGui::GoAlong(CameraControl& rig, const Vector3& middle) {
    const float seconds = Time::RealDelta();
    if (hands->turning.Length() > 0.01f) turned = Time::RealNow();
    heading += hands->turning.x * 140 * seconds;
    angle = std::clamp(angle - hands->turning.y * 100 * seconds, 4.0f, 80.0f);
    // The exponent makes zooming proportional to the distance: a push of 1 held for a second leads
    // from 9 m to about 8 m, and from 45 m to about 40 m.
    distance = std::clamp(distance * std::exp(-hands->moving.z * 0.12f * seconds), 4.0f, 60.0f);

    constexpr float patience = 4, slowest = 3; // seconds until it goes behind the car again; m/s
    const Vector3 way = Car() ? Car()->rigidbody()->Velocity() : Vector3();
    const Quaternion upright = Gravity::UprightAt(middle);
    // The time of his last turn starts far in the past, so the camera goes behind the first car
    // without waiting.
    if (Time::RealNow() >= turned + patience) {
        // A cone has no direction to get behind, so the view circles it, once a minute. A car at 3
        // m/s or less leaves the heading alone, since the direction of so small a velocity says
        // little.
        if (!Car()) heading += 6 * seconds;
        else if (way.Length() > slowest)
            heading += DeltaAngle(heading, Heading(upright.Inverse() * way)) * ShareOfWay(2, seconds);
    }
    // Heading and angle are measured against the local upright, which is why the velocity was
    // turned into that frame above.
    const Quaternion view = upright * Quaternion::Euler({angle, heading, 0});
    const Vector3 eye = middle - view * Vector3::Forward * distance;
    rig.object.SetWorldPose({eye, view});
    CameraObstruct::AvoidObst(eye, middle, overRoof);
}

void WatcherGui::Fly(CameraControl& rig, const Vector3& middle) {
    // Only the first frame of a flight starts from the main camera's place, which may differ from
    // the rig's; later frames go on from the rig itself.
    if (!std::exchange(flies, true)) rig.object.SetWorldPose(Camera::Main()->object.WorldPose()); // beside walls, too
    CameraObstruct::Clear();
    const float seconds = Time::RealDelta();
    const Vector3 eye = rig.object.Position();
    const Vector3 way =
        CameraHands::WayRound(middle, eye, hands->turning * seconds) + rig.object.Rotation() * hands->moving * seconds;
    const Vector3 place = eye + CameraHands::FreeWay(eye, way);
    rig.object.SetWorldPose({place, Quaternion::Look(middle - place, Gravity::UpAt(middle))});
}

void WatcherGui::ShowWinner(CameraControl& rig) {
    if (!rig.isDirectorMode) return;
    HideGuiButton::Show(); // the result, though he took pictures
    // Noted before the rig is given back, so that OnLateFrame() can restore the lens when it takes
    // the rig over again.
    usualAngle = Camera::Main()->fieldOfView;
    rig.EnableLastCamera();
    rig.Target = Match::CarOf(Match::Winner());
    rig.UpdateTarget();
    rig.SwitchToEndCam(rig.Target.Get());
}

void WatcherGui::OnLateFrame() {
    const GameSession* const session = GameSession::instance.Get();
    if (!session || !session->cameraControl) return;
    CameraControl& rig = *session->cameraControl;
    if (session->isGameOver) return ShowWinner(rig);
    if (!Target) return;
    if (!rig.isDirectorMode) {
        rig.DisableCamera();
        if (usualAngle > 0) Camera::Main()->fieldOfView = usualAngle;
    }
    hands->Read();
    if (HideGuiButton::GoesRound()) hands->turning = {0.04f, 0};

    // From one target to the next, and to a cone's new place, it flies.
    constexpr float jump = 5; // metres
    const Vector3 now = Target->Position() + Gravity::UpAt(Target->Position()) * overRoof,
                  before = std::exchange(place, now);
    // The camera first goes on looking at the old place, because now + lag equals before. After a
    // jump of 20 m about 1 m is left a second later. At 60 frames a second a car at 50 m/s moves
    // less than 1 m a frame and causes no lag.
    if (Distance(before, now) > jump) lag += before - now;
    lag *= std::exp(-3 * Time::RealDelta());
    constexpr float firm = 1; // metres a second; less is a finger that trembles
    // Movement along z alone doesn't start a flight; on the arm it changes the distance.
    if (flies || std::hypot(hands->moving.x, hands->moving.y) > firm) Fly(rig, now + lag);
    else GoAlong(rig, now + lag);
    hands->RunOut();
    // Measured to the target itself, without the lag, so the target is what stays sharp while the
    // view still catches up.
    sharpness->KeepSharp(Distance(rig.object.Position(), now));
}
