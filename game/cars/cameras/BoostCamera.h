#pragma once

#include "platform/scene/Only.h"

class Camera;
class CameraControl;

/// Lets the player feel how fast he is: widens the view, blurs its edges and shakes the camera. Sits on the camera.
class BoostCamera : public Component {
public:
    static inline Only<BoostCamera> instance;

    float originalCamFieldValue = 50; // field of view while the car stands, degrees
    float finalCamFieldValue = 55;    // the same at full boost
    float speedFieldValue = 14;       // what top speed adds, degrees
    float topSpeed = 45;              // m/s
    float shakeAngle = 0.5f;          // at full strength, degrees

    void Boost(float amount);                                           // what nitrous does: 0 to 1
    void _ShakeCam(bool on);                                            // an explosion; ends by itself after a second
    void Shake(float strength) { shakes = std::max(shakes, strength); } // from 0 to 1, in this frame
    void Push(float metres) { pushed = metres; } // back in this frame, a driver's head only a little

    static constexpr int callOrder = 4; // see CameraObstruct
    static void Describe(Description<BoostCamera>& camera);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnLateFrame() override;

private:
    void Widen(float rush);

    Ref<CameraControl> views;
    Ref<Camera> camera;
    float boost = 0, shakes = 0, pushed = 0;
    int lastView = -1;
    double blownUntil = 0; // game time
};
