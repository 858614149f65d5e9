#include "game/world/objects/SceneTriggers.h"

#include "game/multiplayer/match/NetworkRigidbody.h"

static const Register<EnableByTrigger> registerEnableByTrigger;

void EnableByTrigger::Describe(Description<EnableByTrigger>& trigger) {
    trigger.Fields<&EnableByTrigger::gos, &EnableByTrigger::duration>();
}

void EnableByTrigger::OnTriggerEnter(Collider& other) {
    if (!NetworkRigidbody::Of(other)) return;
    Switch(true);
    StartRoutine(SwitchOff());
}

Routine EnableByTrigger::SwitchOff() {
    co_await Seconds(duration);
    Switch(false);
}

void EnableByTrigger::Switch(bool on) {
    for (const Ref<Object>& object : gos)
        if (object) object->SetActive(on);
}
