#pragma once

#include "platform/scene/Object.h"
#include "platform/ui/Flat.h"

class Animation;
class BackFollowCamera;
class Rope;
class Walker;

/// A figure that the player steers on foot: W walks, A and D turn, Space jumps, Shift is for small steps; or he presses
/// anywhere and drags towards where it shall go. Jumping, it catches the end of a rope: then W and S swing, and Space
/// lets go.
class playerControlScript : public Component {
public:
    float turnDegrees = 90;                  // a second
    Ref<Object> inputCamera;                 // carries the BackFollowCamera
    Ref<Object> joystickBase, joystickKnob;  // shown under the finger
    Rect mJumpBtnRect{{20, 50}, {150, 100}}; // pixels; a finger there doesn't steer

    static void Describe(Description<playerControlScript>& player);
    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override;

private:
    bool FindPointer();
    void Drag();
    void ChooseClip();
    void Turn();
    void Steer();
    void ShowJoystick();
    void Catch();
    void Swing();
    void HoldOnTo(Rope* rope);
    void Show(const char* clip, float pace = 1);

    Ref<Walker> controller;
    Ref<Animation> anim;
    Ref<BackFollowCamera> follower;
    Vector2 crntMouseMovePos, lMouseDownPos; // pixels
    float lPlayerSpeed = 0;                  // 0 to 10
    float lPlayerOrientation = 0;            // radians on the screen
    bool mMouseDown = false;
    float smallSteps = 0; // share of them in its way of going, 0 to 1
    float move_speed = 0; // m/s, forward
    bool isJumping = false;
    Ref<Rope> mRope;        // on which it hangs
    bool hasJumped = false; // the key that has brought it there is up again
    Vector3 jumpForce;      // m/s that it has from there, until it lands
};
