#include "game/world/race/SpeedCamera.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/Playing.h"
#include "game/session/Tricks.h"
#include "game/world/race/RacingSystem.h"
#include "platform/audio/AudioSource.h"
#include "platform/render/Camera.h"
#include "platform/scene/Time.h"

static const Register<SpeedCamera> registerSpeedCamera;

void SpeedCamera::Describe(Description<SpeedCamera>& camera) {
    camera.Fields<&SpeedCamera::speed, &SpeedCamera::light, &SpeedCamera::camera>();
    camera.Messages<&SpeedCamera::SwitchOff>();
}

void SpeedCamera::OnTriggerEnter(Collider& other) {
    constexpr float pause = 0.2f, flash = 0.1f; // seconds
    const NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    const Playing& game = Playing::Now();
    if (!RacingSystem::Current() || game.isGameOver || !car || car != game.rigidPlayer.Get()) return;
    if (Time::Now() < checked + pause) return;
    checked = Time::Now();
    const int driven = int(game.carControl->Speed() * 3.6f);
    if (float(driven) <= speed) return;
    RacingSystem::Fine(RacingSystem::TooFast);
    latest = this;
    fined = checked;
    StartRoutine(TakePhoto(car->object.Position()));
    light->SetActive(true);
    SendLater("SwitchOff", flash);
    if (AudioSource* const shutter = object.Get<AudioSource>()) shutter->Play();
    Tricks::instance->ShowEvent(std::to_string(driven), "race", "Too fast", 2);
}

Routine SpeedCamera::TakePhoto(Vector3 car) {
    Object& eye = camera->object;
    eye.SetRotation(Quaternion::Look(car + Vector3::Up * 0.7f - eye.Position()));
    eye.SetActive(true);
    co_await EndOfFrame();
    eye.SetActive(false);
}
