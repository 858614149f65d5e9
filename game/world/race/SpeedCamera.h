#pragma once

#include "platform/scene/Object.h"

/// Stands beside a race course and flashes at the player when he passes it too fast. Its trigger lies across the road.
class SpeedCamera : public Component {
public:
    float speed = 100; // km/h that are allowed
    Ref<Object> light; // its flash

    void SwitchOff() { light->SetActive(false); }

    static void Describe(Description<SpeedCamera>& camera);
    void OnTriggerEnter(Collider& other) override;

private:
    double latest = -1e9; // game time of the last check; a car has several parts
};
