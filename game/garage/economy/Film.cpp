/*
 * Shows the last seconds of a replay as a row of camera shots. OnStart takes the level's camera
 * rig over, hides the game's own display and winds the replay back by the length of all shots.
 * From then on OnLateFrame puts the rig where the current shot wants it and moves the clocks on.
 * When a shot's time is up it goes to the next one and calls Cut, which notes where the car is at
 * that moment.
 */
#include "game/garage/economy/Film.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/CameraObstruct.h"
#include "game/session/GameSession.h"
#include "game/session/SessionIntro.h"
#include "game/session/replay/ReplayControls.h"
#include "game/session/replay/ReplayPlayer.h"
#include "platform/render/Camera.h"
#include "platform/scene/Time.h"
#include "platform/ui/UIGauges.h"

static const Register<Film> registerFilm;

void FilmShot::Describe(Description<FilmShot>& shot) {
    using S = FilmShot;
    shot.Fields<&S::seconds, &S::eye, &S::end, &S::target, &S::angle, &S::stands>();
}

void Film::Describe(Description<Film>& film) { film.Fields<&Film::shots, &Film::progress>(); }

float Film::Length() const {
    float length = 0;
    for (const FilmShot& each : shots) length += each.seconds;
    return length;
}

void Film::OnStart() {
    GameSession& session = *GameSession::instance;
    rig = session.cameraControl;
    rig->DisableCamera();
    session.HideGUI();
    if (SessionIntro::Instance) SessionIntro::Instance->HideCounters();
    if (ReplayGUI::instance) ReplayGUI::instance->close();
    constexpr float rest = 0.3f; // seconds: at a replay's very end time stands still
    // With two shots of 3 seconds and a replay that ends at 60, the film starts at 53.7.
    ReplayPlayer::Seek(ReplayPlayer::Instance().lastTime - Length() - rest);
    Cut();
}

/// Its heading only: a camera that leans with the car makes people sick.
static Pose PlaceOf(const Object& car) {
    return {car.Position(), Quaternion::Look(Horizontal(car.Forward()))};
}

void Film::Cut() {
    CameraObstruct::Clear();
    if (const Object* const driven = GameSession::instance->playerCar.Get()) car = PlaceOf(*driven);
}

void Film::OnLateFrame() {
    const Object* const driven = GameSession::instance ? GameSession::instance->playerCar.Get() : nullptr;
    if (IsOver() || !driven || !rig) return;
    const FilmShot& now = shots[shot];
    // A standing shot measures the eye from the pose of the last cut, but the target from the
    // present one, so the camera stays behind and turns after the car.
    const Pose seen = PlaceOf(*driven), from = now.stands ? car : seen;
    const Vector3 target = seen.position + seen.rotation * now.target;
    const Vector3 eye = from.position + from.rotation * Lerp(now.eye, now.end, inShot / now.seconds);
    rig->object.SetWorldPose({eye, Quaternion::Look(target - eye)});
    CameraObstruct::AvoidObst(eye, target, now.target.y);
    Camera::Main()->fieldOfView = now.angle;
    inShot += Time::Delta();
    passed += Time::Delta();
    // Unlike inShot, passed is not set back at a cut, so the bar fills once over the whole film.
    progress->value = passed / Length();
    if (inShot < now.seconds) return;
    inShot -= now.seconds; // what a slow machine loses at each cut would be lacking at the replay's end
    ++shot;
    Cut();
}
