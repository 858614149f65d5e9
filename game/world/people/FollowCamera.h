#pragma once

#include "platform/scene/Object.h"

/// Follows a moving point softly, without falling behind one that keeps its pace.
struct SmoothFollower {
    float smoothingTime = 0.5f; // seconds
    float prediction = 1;
    Vector3 targetPosition, position, velocity;

    Vector3 Update(const Vector3& newTarget, float seconds);
};

/// The rig of a camera behind somebody on foot. The camera itself moves between marked places on it.
class BackFollowCamera : public Component {
public:
    Ref<Object> target;
    Ref<Object> cameraAxis;   // turned by angOffset
    Ref<Object> cameraObject; // the camera
    std::vector<Ref<Object>> cameraPos;
    float smoothingPosTime = 0.5f, smoothPanTime = 10; // seconds
    Vector3 angOffset;                                 // degrees
    bool useBounds = false;                            // follows the middle of what the target shows
    bool angleFollow = false;                          // turns with the target

    int m_cameraPlace = 0; // where the camera goes

    static constexpr int callOrder = 10; // after whom it follows
    static void Describe(Description<BackFollowCamera>& camera);
    void OnStart() override;
    void OnLateFrame() override;

private:
    Vector3 Goal() const;
    void MoveCamera();

    SmoothFollower follower, afollower, acfollower; // of the place, the forward axis, the axis' angles
};
