#pragma once

#include "game/core/Splines.h"
#include "platform/ui/UILabel.h"

class CarControl;
class RacingSystem;
class UITexture;

/// The player's race in numbers: his place, his lap and his time, what he was fined for, and a warning when he drives
/// the wrong way. Everything leans into bends and shakes beside the road. It is seen only in a race.
class RacingHUD : public Component {
public:
    Ref<UILabel> order, lapCounter, time;
    Ref<UIArea> trackPercentage; // grows over the lap
    Ref<Object> wrongWay;
    Ref<UITexture> steering, brake;                                         // marks that light up while he does so
    Ref<UILabel> wrongWayCountLabel, outOfTrackCountLabel, speedFinesLabel; // of fines, seen from the first one on
    Ref<UITexture> photo;                                                   // that a speed camera has just taken

    // How everything moves, in screen units
    float hudMoveDist = 5, hudMoveSpeed = 20; // down at full throttle
    float hudSteerDist = 7;
    Vector3 shakeAmount{3, 3, 0};
    float camMoveDist = 0.25f, camMoveSpeed = 0.5f; // the camera falls back at full throttle: metres, m/s
    float cameraShakeAmount = 0.8f;                 // beside the road, as a share of the strongest
    float shakeTime = 1;                            // seconds of one round at rest

    static void Describe(Description<RacingHUD>& display);
    void OnStart() override;
    void OnFrame() override;

private:
    void ShowFines(const RacingSystem& race);
    void ShowPhoto(bool isOn);
    void Move(const CarControl& car, bool isOutOfRoad);

    CatmullRomSplines shakeSpline;
    float elapsedShakeTime = 0, lastCarCollisionTime = 1e9f; // seconds
    float pushed = 0, leaning = 0, cameraPushed = 0;
};
