#pragma once

#include "game/cars/cameras/CameraView.h"

class Camera;

/// Stays at its place behind an anchor, the player's car, while it turns to look at something: the next cone, the ball,
/// another car. So the player sees the way there.
class CamSmoothLookAtFromPos : public CameraView {
public:
    Ref<Object> pos;       // the anchor
    float damping = 6;     // of the turn, per second
    float positionZ = -10; // metres; negative is behind the anchor, as seen by the camera
    float positionY = 2;   // above it

    void SetTarget(Object* object); // null: the camera stops
    Object* GetTarget() const { return target.Get(); }

    static void Describe(Description<CamSmoothLookAtFromPos>& view);
    void OnLateFrame() override;

private:
    void TurnToTarget();

    Ref<Object> target;
    float turnSpeed = 0; // degrees per second
};

/// Sees through the driver's eyes. The mouse turns his head while its right button is down, its wheel lets him look
/// closer, and the keys that fly other cameras lean him to the side, up and forwards.
class CamFixTo : public CameraView {
public:
    Ref<Object> Pos;                                     // the eyes
    float sensitivity = 5, damping = 4;                  // degrees for the axes "Mouse X" and "Mouse Y"; per second
    float minV = -30, maxV = 50;                         // how far up and down, degrees
    float minFov = 10, maxFov = 60, fovSensitivity = 20; // degrees; the last for the axis "Mouse ScrollWheel"
    float moveSpeed = 0.6f, moveDamping = 5;             // m/s; per second
    Vector3 reach{0.3f, 0.12f, 0.25f};                   // of his head, to both sides, metres

    static constexpr float usualFov = 58; // at any speed, degrees
    float closer = 0;                     // that he looks now: degrees less

    static void Describe(Description<CamFixTo>& view);
    void OnEnable() override;
    void OnLateFrame() override;

private:
    void MoveHead();

    Vector2 look, wantedLook; // to the right and down, degrees
    Vector3 lean, wantedLean; // from his seat, metres
};

/// Stands beside the track, and turns and zooms to keep a car in the picture. When the car has gone by, behind a wall or
/// far away, it goes after it.
class CamSmoothLookAt : public CameraView {
public:
    Ref<Object> target;
    float damping = 6;                         // of the turn, per second
    float minFov = 10, maxFov = 60;            // degrees
    float shownHeight = 14;                    // of the world around the car, metres
    float fovSensitivity = 20, fovDamping = 4; // degrees for the axis "Mouse ScrollWheel"
    float moveSpeed = 2, moveDamping = 5;      // m/s by the axes "Sideways", "Upwards" and "Forwards"

    /// Goes round the target to where no wall hides it, unless it stands well already.
    void FindClearPlace();

    /// Waits there for the target, which fills more of the picture than usual.
    void WaitAt(const Vector3& place);

    static void Describe(Description<CamSmoothLookAt>& view);
    void OnEnable() override;
    void OnLateFrame() override;

private:
    bool IsTooNear() const;
    bool SeesTarget() const;
    bool WaitAhead();
    void StandAt(const Vector3& place); // at once
    void MoveAndZoom();                 // as the player wants
    float FittingAngle() const;         // degrees

    Ref<Camera> camera;
    Vector3 wantedPlace;
    float hiddenFor = 0;  // seconds
    float chosenZoom = 0; // degrees that the player adds
};
