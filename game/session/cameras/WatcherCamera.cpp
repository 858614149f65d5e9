#include "game/session/cameras/WatcherCamera.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/CameraObstruct.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/match/Match.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/cameras/PhotoMode.h"
#include "platform/input/Input.h"
#include "platform/net/NetworkView.h"
#include "platform/physics/RigidBody.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UILabel.h"

static const Register<WatcherGui> registerWatcher;

void WatcherGui::Describe(Description<WatcherGui>& watcher) {
    using W = WatcherGui;
    watcher.Fields<&W::TargetLabel, &W::LikeButton>();
    watcher.Messages<&W::TogglePlayPause, &W::LikeClicked>();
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
    const bool isLast = watched == all.end() || watched + 1 == all.end();
    Watch(isLast ? all.front() : *(watched + 1));
}

void WatcherGui::Watch(Object* target) {
    Target = target;
    const NetworkView* const view = Car() ? target->Get<NetworkView>() : nullptr;
    if (TargetLabel) TargetLabel->text = view && view->Owner() ? view->Owner()->nickname : Translations::Get("Cones");
}

void WatcherGui::LikeClicked() {
    const auto match = Match::Running();
    if (match && Car()) match->Like(*Car());
}

void WatcherGui::OnFrame() {
    const GameSession& session = *GameSession::instance;
    if (!session.isWatcher) return object.Destroy(); // he drives in this match
    object.Get<UICamera>()->isHidden = session.isGameOver || session.gamePaused || HideGuiButton::IsHidden();
    if (!Target || Input::Take(Key::Space) || Input::Take(Key::RightArrow)) TogglePlayPause();
    if (LikeButton) LikeButton->SetActive(Car() && Car()->likes == 0);
}

// ---- How he watches ----

void WatcherGui::Turn(float seconds) {
    const std::vector<Input::Touch>& touches = Input::Touches();
    const float height = std::max(UICamera::screenSize.y, 1.0f);
    Vector2 push(Input::Axis("Sideways") * seconds, -Input::Axis("Upwards") * seconds);
    if (touches.size() == 1) push = touches[0].move / height;
    if (push.Length() > 0) turned = Time::RealNow();
    heading += push.x * 140;
    angle = std::clamp(angle - push.y * 100, 4.0f, 80.0f);
    float nearer = Input::Scroll() * 0.1f + Input::Axis("Forwards") * seconds;
    if (touches.size() == 2) {
        const Vector2 apart = touches[1].position - touches[0].position;
        nearer = (apart.Length() - (apart - touches[1].move + touches[0].move).Length()) / height;
    }
    distance = std::clamp(distance * std::exp(-nearer), 4.0f, 60.0f);

    constexpr float patience = 4, slowest = 3; // seconds until it goes behind the car again; m/s
    const Vector3 way = Car() ? Car()->rigidbody()->Velocity() : Vector3();
    if (Time::RealNow() < turned + patience) return;
    if (!Car() || HideGuiButton::GoesRound()) heading += 6 * seconds;
    else if (way.Length() > slowest) heading += DeltaAngle(heading, Heading(way)) * (1 - std::exp(-2 * seconds));
}

void WatcherGui::ShowWinner(CameraControl& rig) {
    if (!rig.isDirectorMode) return;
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
    if (!rig.isDirectorMode) rig.DisableCamera();
    const float seconds = Time::RealDelta();
    Turn(seconds);

    // From one target to the next, and to a cone's new place, it flies.
    constexpr float jump = 5, overRoof = 1.2f; // metres
    const Vector3 now = Target->Position() + Vector3::Up * overRoof, before = std::exchange(place, now);
    if (Distance(before, now) > jump) lag += before - now;
    lag *= std::exp(-3 * seconds);
    const Vector3 middle = now + lag;
    const Quaternion view = Quaternion::Euler({angle, heading, 0});
    const Vector3 eye = middle - view * Vector3::Forward * distance;
    rig.object.SetWorldPose({eye, view});
    CameraObstruct::AvoidObst(eye, middle, overRoof);
}
