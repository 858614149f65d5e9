#pragma once

#include "platform/scene/Only.h"

class CameraControl;
class NetworkRigidbody;
class UILabel;

/// Lets somebody who only looks on watch the next cone, or one car after the other. The camera goes along behind what
/// it watches; he turns it round that with one finger or the mouse, and brings it nearer with two or the wheel.
class WatcherGui : public Component {
public:
    static inline Only<WatcherGui> instance;

    Ref<Object> Target; // a car, or the cone
    Ref<UILabel> TargetLabel;
    Ref<Object> LikeButton; // for a driver whom he hasn't liked yet

    // ---- Messages of its buttons ----
    void TogglePlayPause(); // the next one
    void LikeClicked();

    static void Describe(Description<WatcherGui>& watcher);
    void OnCreate() override { instance = this; }
    void OnFrame() override;
    void OnLateFrame() override;

private:
    NetworkRigidbody* Car() const;
    void Watch(Object* target);
    void Turn(float seconds);
    void ShowWinner(CameraControl& rig);

    float heading = 0, angle = 14, distance = 9; // of the view: degrees, degrees down, metres
    double turned = -1e9;                        // real time at which he last did it himself
    Vector3 place;                               // of the target, as the camera sees it
    Vector3 lag;                                 // from there to where the camera still looks
};
