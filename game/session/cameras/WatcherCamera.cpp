#include "game/session/cameras/WatcherCamera.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "platform/input/Input.h"
#include "platform/net/NetworkView.h"
#include "platform/ui/UILabel.h"

static const Register<WatcherGui> registerWatcher;

void WatcherGui::Describe(Description<WatcherGui>& watcher) {
    watcher.Fields<&WatcherGui::TargetLabel>();
    watcher.Messages<&WatcherGui::TogglePlayPause>();
}

void WatcherGui::TogglePlayPause() {
    const std::vector<NetworkRigidbody*>& cars = NetworkRigidbody::all;
    if (cars.empty()) return;
    const auto isWatched = [this](const NetworkRigidbody* car) { return &car->object == Target.Get(); };
    const auto watched = std::ranges::find_if(cars, isWatched);
    const bool isLast = watched == cars.end() || watched + 1 == cars.end();
    const NetworkRigidbody& next = isLast ? *cars.front() : **(watched + 1);
    Target = &next.object;
    const NetworkView* const view = next.object.Get<NetworkView>();
    if (TargetLabel) TargetLabel->text = view && view->Owner() ? view->Owner()->nickname : "";
}

void WatcherGui::OnFrame() {
    const GameSession* const session = GameSession::instance.Get();
    if (!session || !session->cameraControl || session->isGameOver) return;
    if (!Target || Input::Take(Key::Space) || Input::Take(Key::RightArrow)) TogglePlayPause();
    CameraControl& views = *session->cameraControl;
    if (!Target || views.Target == Target) return;
    views.Target = Target;
    views.UpdateTarget();
    views.SetEnabled(true);
    views.SwitchToDefaultCam();
}
