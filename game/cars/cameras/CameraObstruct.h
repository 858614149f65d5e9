#pragma once

#include "platform/scene/Only.h"

/// Keeps walls out of the picture: moves the camera forward in its rig while something stands between it and what it looks
/// at, and up where that leaves no room behind the car.
///
/// Begins the camera's place in the rig anew in each frame. Those that add to it follow by their call orders: RizidCam,
/// LaunchCam, BoostCamera.
class CameraObstruct : public Component {
public:
    static inline Only<CameraObstruct> Instance;

    /// For the view that has just placed the rig, looking at the target.
    static void AvoidObst(const Vector3& camera, const Vector3& target);
    static void Clear(); // for views that stand where there is no wall

    static constexpr int callOrder = 1; // after the views
    static void Describe(Description<CameraObstruct>&) {}
    void OnCreate() override { Instance = this; }
    void OnLateFrame() override;

private:
    float forward = 0;  // metres
    float distance = 0; // from the rig to what it looks at; 0 when nothing is to be avoided
};
