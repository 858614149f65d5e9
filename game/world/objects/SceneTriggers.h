#pragma once

#include "platform/scene/Object.h"

/// Switches objects on for a moment when a car drives through.
class EnableByTrigger : public Component {
public:
    std::vector<Ref<Object>> gos;
    float duration = 3; // seconds

    static void Describe(Description<EnableByTrigger>& trigger);
    void OnTriggerEnter(Collider& other) override;

private:
    Routine SwitchOff();
    void Switch(bool on);
};
