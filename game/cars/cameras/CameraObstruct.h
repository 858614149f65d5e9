#pragma once

#include "platform/scene/Only.h"

/// Keeps walls out of the picture: sits on the object between the camera rig and its camera, and moves the camera towards
/// what it looks at while something stands between them.
class CameraObstruct : public Component {
public:
    static inline Only<CameraObstruct> Instance;

    /// For the view that has just placed the rig, looking at the target.
    static void AvoidObst(const Vector3& camera, const Vector3& target);
    static void Clear(); // for views that stand where there is no wall

    static void Describe(Description<CameraObstruct>&) {}
    void OnCreate() override { Instance = this; }
};
