#pragma once

#include "platform/scene/Only.h"

/// Keeps walls out of the picture: moves the camera towards what it looks at while something stands between them, and
/// swings it up over the car where that leaves no room behind it.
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
    void Avoid(const Vector3& middle, const Vector3& boom);

    float forward = 0; // metres
    float lift = 0;    // degrees by which the camera is swung up about what it looks at
    Vector3 target;
};
