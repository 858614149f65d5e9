#include "game/session/hud/RacingHud.h"

#include "game/session/GameSession.h"
#include "game/session/actions/GameSessionUtil.h"
#include "game/world/race/RacingSystem.h"

static const Register<RacingHUD> registerRacingHUD;

void RacingHUD::Describe(Description<RacingHUD>& display) {
    using H = RacingHUD;
    display.Fields<&H::order, &H::lapCounter, &H::time, &H::wrongWay>();
}

void RacingHUD::OnFrame() {
    const RacingSystem* const race = RacingSystem::Current();
    const bool isOn = race && GameSession::instance->isWayFree;
    for (const Ref<UILabel>& label : {order, lapCounter, time}) label->object.Parent()->SetActive(isOn);
    wrongWay->SetActive(isOn && race->isInWrongWay);
    if (!isOn) return;
    const auto share = [](int part, int whole) { return Text(part, "/", whole); };
    order->text = share(race->order, race->RacerCount());
    lapCounter->text = share(std::clamp(race->lapNumber + 1, 1, race->requiredLapNumber), race->requiredLapNumber);
    time->text = GameSessionUtil::Padded(GameSessionUtil::SecondsToTimeString(race->RaceTime()));
}
