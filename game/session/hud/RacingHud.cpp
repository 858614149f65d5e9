#include "game/session/hud/RacingHud.h"

#include "game/cars/addons/CarVisuals.h"
#include "game/cars/cameras/BoostCamera.h"
#include "game/core/Playing.h"
#include "game/core/text/Dates.h"
#include "game/ui/widgets/Panels.h"
#include "game/world/race/RacingSystem.h"
#include "game/world/race/SpeedCamera.h"
#include "platform/base/Colors.h"
#include "platform/base/Random.h"
#include "platform/render/Camera.h"
#include "platform/ui/UIPlate.h"
#include "platform/ui/UITexture.h"

static const Register<RacingHUD> registerRacingHUD;

void RacingHUD::Describe(Description<RacingHUD>& display) {
    using H = RacingHUD;
    display.Fields<&H::order, &H::lapCounter, &H::time, &H::trackPercentage, &H::wrongWay, &H::steering, &H::brake,
                   &H::wrongWayCountLabel, &H::outOfTrackCountLabel, &H::speedFinesLabel, &H::photo, &H::hudMoveDist,
                   &H::hudMoveSpeed, &H::hudSteerDist, &H::shakeAmount, &H::shakeTime, &H::camMoveDist,
                   &H::camMoveSpeed, &H::cameraShakeAmount>();
}

void RacingHUD::OnStart() {
    const auto fifths = [] { return float(Random::Below(10) - 5) / 5; };
    for (int i = 0; i < 20; ++i) shakeSpline.AddPoint({fifths(), fifths(), fifths()});
}

void RacingHUD::OnFrame() {
    const RacingSystem* const race = RacingSystem::Current();
    const bool isOn = race && Playing::Now().isWayFree;
    for (const Ref<UILabel>& label : {order, lapCounter, time}) label->object.Parent()->SetActive(isOn);
    HUDAnimController::Show(*wrongWay, isOn && race->isInWrongWay);
    for (const Ref<UITexture>& mark : {steering, brake}) mark->object.Parent()->SetActive(isOn);
    for (const Ref<UILabel>& label : {wrongWayCountLabel, outOfTrackCountLabel, speedFinesLabel})
        if (!isOn) label->object.Parent()->SetActive(false);
    ShowPhoto(isOn);
    if (!isOn) return;
    const auto share = [](int part, int whole) { return Text(part, "/", whole); };
    order->text = share(race->order, race->RacerCount());
    lapCounter->text = share(std::clamp(race->lapNumber + 1, 1, race->requiredLapNumber), race->requiredLapNumber);
    time->text = ClockText(race->RaceTime());
    trackPercentage->to.x = race->lapNumber < 0 ? 0 : race->trackPercentage; // on the grid the first lap lies ahead
    ShowFines(*race);
    if (const CarControl* const car = Playing::Now().carControl.Get()) Move(*car, race->isOutOfRoad);
}

void RacingHUD::ShowFines(const RacingSystem& race) {
    const struct {
        const Ref<UILabel>& label;
        int fines;
        bool isNow;
    } kinds[] = {{wrongWayCountLabel, race.fines[race.WrongWay], race.isInWrongWay},
                 {outOfTrackCountLabel, race.fines[race.OutOfRoad], race.isOutOfRoad},
                 {speedFinesLabel, race.fines[race.TooFast], photo->object.IsActive()}};
    for (const auto& [label, fines, isNow] : kinds) {
        Object& plate = *label->object.Parent();
        plate.SetActive(fines > 0);
        label->text = Text(fines);
        plate.GetInChildren<UIPlate>()->look = isNow ? "danger" : "waiting";
    }
}

void RacingHUD::ShowPhoto(bool isOn) {
    constexpr float seconds = 3;
    const SpeedCamera* const camera = SpeedCamera::latest.Get();
    const bool isNew = isOn && camera && Time::Now() < camera->fined + seconds;
    photo->object.Parent()->SetActive(isNew);
    if (isNew) photo->texture = camera->camera->Picture();
}

void RacingHUD::Move(const CarControl& car, bool isOutOfRoad) {
    const float seconds = Time::Delta(), way = seconds * hudMoveSpeed;
    const CarVisuals* const visuals = car.object.Get<CarVisuals>();
    const bool hasHit = visuals && visuals->localImpactVelocity != Vector3();
    lastCarCollisionTime = hasHit ? 0 : lastCarCollisionTime + seconds;
    pushed = MoveTowards(pushed, car.motorInput > 0.5f ? hudMoveDist : 0, way);
    leaning = MoveTowards(leaning, car.steerInput * hudSteerDist, 2 * way);

    const float strength = Clamp01(2 * car.Speed() / car.now.maxSpeed);
    const float period = std::max(shakeTime * (1 - strength), 0.1f);
    elapsedShakeTime = elapsedShakeTime + seconds > period ? 0 : elapsedShakeTime + seconds;
    const Vector3 shake = shakeSpline.GetInterpolatedPoint(elapsedShakeTime / period) * strength;
    const bool shakes = isOutOfRoad || lastCarCollisionTime <= 1;
    steering->color = ColorNamed(car.steerInput != 0 ? "signal" : "haze");
    brake->color = ColorNamed(car.brakeInput > 0 ? "brake" : "haze");

    cameraPushed = MoveTowards(cameraPushed, car.motorInput > 0.5f ? camMoveDist : 0, seconds * camMoveSpeed);
    if (BoostCamera* const camera = BoostCamera::instance.Get()) {
        camera->Push(cameraPushed);
        if (isOutOfRoad) camera->Shake(strength * cameraShakeAmount);
    }
    object.Get<UIArea>()->offset = {-leaning + (shakes ? shake.x * shakeAmount.x : 0),
                                    -pushed + (shakes ? shake.y * shakeAmount.y : 0)};
}
