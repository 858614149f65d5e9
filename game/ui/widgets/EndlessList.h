#pragma once

#include "platform/scene/Object.h"

/// A line of objects without an end: what falls behind the camera that looks along it comes in again ahead. They are
/// this object's children, evenly spaced. Things that pass by by themselves need no camera but a place far ahead, where
/// nobody sees them come.
class EndLessList final : public Component {
public:
    Ref<Object> draggableCamera;
    bool moveInPlace = true; // camera and objects go back together before they are far from where they began
    Vector3 drift;           // m/s, of the objects

    static void Describe(Description<EndLessList>& list);
    void OnStart() override;
    void OnLateFrame() override;

private:
    void Wrap(const Vector3& length, const Vector3& period) const;
    void MoveBack(float step) const;

    Vector3 start; // of the camera
};
