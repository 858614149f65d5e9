#pragma once

#include "platform/scene/Only.h"

class CameraControl;
class CameraHands;
class DepthSlider;
class NetworkRigidbody;
class UILabel;

/// Lets somebody who only looks on watch the next cone, or one car after the other. The camera goes along behind what
/// it watches; he turns it round that and brings it nearer. When he moves it away it stays where he flies it, with its
/// eye on that, until he chooses what to watch next.
class WatcherGui : public Component {
public:
    static inline Only<WatcherGui> instance;

    Ref<Object> Target; // a car, or the cone
    Ref<UILabel> TargetLabel;
    Ref<Object> LikeButton;     // for a driver whom he hasn't liked yet
    Ref<CameraHands> hands;     // move the camera
    Ref<DepthSlider> sharpness; // on the panel with its looks

    // ---- Messages of its buttons ----
    void TogglePlayPause(); // the next one
    void LikeClicked();
    void ToggleLens(); // that panel

    static void Describe(Description<WatcherGui>& watcher);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    NetworkRigidbody* Car() const;
    void Watch(Object* target);
    void ShowName() const;
    void GoAlong(CameraControl& rig, const Vector3& middle);
    void Fly(CameraControl& rig, const Vector3& middle);
    void ShowWinner(CameraControl& rig);

    bool flies = false;                          // on its own
    float heading = 0, angle = 14, distance = 9; // of the view: degrees, degrees down, metres
    float usualAngle = 0;                        // of the lens, before it showed a winner; 0: it hasn't yet
    double turned = -1e9;                        // real time at which he last did it himself
    Vector3 place;                               // of the target, as the camera sees it
    Vector3 lag;                                 // from there to where the camera still looks
};
