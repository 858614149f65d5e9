#pragma once

#include "platform/scene/Object.h"

class Camera;

/// Stands beside a race course, and flashes at the player and photographs him when he passes it too fast. Its trigger
/// lies across the road.
class SpeedCamera : public Component {
public:
    static inline Ref<SpeedCamera> latest; // that flashed

    float speed = 100;   // km/h that are allowed
    Ref<Object> light;   // its flash
    Ref<Camera> camera;  // off until then; its picture is the latest photo
    double fined = -1e9; // game time of that

    void SwitchOff() { light->SetActive(false); }

    static void Describe(Description<SpeedCamera>& camera);
    void OnTriggerEnter(Collider& other) override;

private:
    Routine TakePhoto(Vector3 car);

    double checked = -1e9; // game time; a car has several parts
};
