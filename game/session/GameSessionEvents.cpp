// What the driver does, as the session notices, records and shows it.

#include "game/backend/gamedata/GameData.h"
#include "game/cars/addons/Airborne.h"
#include "game/session/GameSession.h"
#include "game/session/detectors/DetectDonut.h"
#include "game/session/detectors/RizidCalculator.h"
#include "game/session/detectors/WallTapper.h"
#include "game/session/detectors/WheelieTime.h"
#include "game/session/hud/TimedObject.h"
#include "platform/base/Numbers.h"

template <class T>
static T& GetOrAdd(Object& car) {
    T* const component = car.Get<T>();
    return component ? *component : car.Add<T>();
}

void GameSession::WatchDriver(Object& car) {
    detectDonut = &GetOrAdd<DetectDonut>(car);
    rizidCalculator = &GetOrAdd<RizidCalculator>(car);
    wallTapper = &GetOrAdd<WallTapper>(car);
    wheelieTime = &GetOrAdd<WheelieTime>(car);
    airTime = &GetOrAdd<Airborne>(car);
}

void GameSession::OnStart() { GameData::OnAddXP.Listen(*this, &GameSession::onXPAdded); }

void GameSession::onXPAdded(int xp) {
    if (!xpAnimation) return;
    xpAnimation->text = std::to_string(xp) + "XP";
    xpAnimation->object.SetActive(true);
    SendLater("disableXpAnimation", 1.5f);
}

void GameSession::disableXpAnimation() {
    if (xpAnimation) xpAnimation->object.SetActive(false);
}

void GameSession::didDonut() {
    if (isGameOver) return;
    GameData::Donut();
    if (styleGui && detectDonut)
        styleGui->Set("x" + std::to_string(detectDonut->totalRotation), "car360", "Donut", false);
    eventTime = 2;
}

void GameSession::ShowRunningTrick() {
    eventTime -= Time::Delta();
    if (!playerCar || !rizidCalculator || !wallTapper || !wheelieTime || !airTime || IsReplay || !styleGui) return;
    if (wheelieTime->currentSideWheelieTime > 0 || airTime->currentAirTime > 0) eventTime = 0;
    if (eventTime > 0) return;
    const struct {
        float seconds;
        const char *picture, *word;
    } tricks[] = {
        {rizidCalculator->skidTime, "drifting2", "Drift"},
        {wallTapper->currentTime, "carrise", "Wall tap"},
        {wheelieTime->currentFrontWheelieTime, "carrise", "Wheelie"},
        {wheelieTime->currentRearWheelieTime, "carrise", "Wheelie"},
        {wheelieTime->currentSideWheelieTime, "carside", "Side wheelie"},
        {airTime->currentAirTime, "carair", "Air time"},
    };
    for (const auto& [seconds, picture, word] : tricks)
        if (seconds > 0) return styleGui->Set(Fixed(seconds, 1), picture, word, true);
}
