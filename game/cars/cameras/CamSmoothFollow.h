#pragma once

#include "game/cars/cameras/CameraView.h"

/// The chase camera: rides behind a car and swings round to where the car is going, so that a drift shows its flank.
/// Keeps its pace in slow motion.
class CamSmoothFollow : public CameraView {
public:
    Ref<Object> target;              // a car
    float distance = 10, height = 5; // metres
    float targetHeightRatio = 0.5f;  // it looks at a point this share of its height above the car's centre of mass
    float heightDamping = 2;         // the larger, the sooner the camera arrives, per second
    float rotationDamping = 3;
    float velocityDamping = 8;
    float patience = 1.5f;      // seconds for which a car backs, often only from a wall, before the camera swings round
    bool followVelocity = true; // off: it swings round to where the car points
    bool reset = true;          // forgets in the next frame how the car moved

    Vector3 Aim() const; // the point that it looks at
    Quaternion ViewFrom(const Vector3& eye) const;

    static void Describe(Description<CamSmoothFollow>& follow);
    void OnEnable() override { reset = true; }
    void OnLateFrame() override;

private:
    void WatchTravel(const Vector3& point, const Quaternion& level);

    Vector3 lastPoint, velocity; // of the point that it looks at; over level ground
    float wantedYaw = 0;         // degrees
    float turnSpeed = 0;         // degrees per second
    float backedFor = 0;         // seconds
};
