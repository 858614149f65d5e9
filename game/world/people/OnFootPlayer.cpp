/*
 * Turns keys and touches into the movement of a figure that is in one of three states: on its
 * feet, hanging while mRope is set, or flying off a rope while jumpForce isn't zero. OnFrame reads
 * the input and decides on speed, direction and clip; OnLateFrame then does the moving through the
 * Walker, according to the state. HoldOnTo is where the rope is taken and let go.
 */
#include "game/world/people/OnFootPlayer.h"

#include "game/world/people/FollowCamera.h"
#include "game/world/people/Rope.h"
#include "platform/animation/Animation.h"
#include "platform/input/Input.h"
#include "platform/physics/RigidBody.h"
#include "platform/physics/Walker.h"
#include "platform/ui/UICamera.h"

static const Register<playerControlScript> registerPlayerControlScript;

void playerControlScript::Describe(Description<playerControlScript>& player) {
    using P = playerControlScript;
    player.Fields<&P::turnDegrees, &P::inputCamera, &P::joystickBase, &P::joystickKnob>();
}

void playerControlScript::OnStart() {
    controller = object.Get<Walker>();
    anim = object.GetInChildren<Animation>();
    follower = inputCamera ? inputCamera->Get<BackFollowCamera>() : nullptr;
    // The button is given from the lower right corner and mirrored here once: on a screen of 1000
    // by 600 it spans 850 to 980 across and 500 to 550 from the top. Low and high change places,
    // or the rectangle would be inside out.
    mJumpBtnRect = {UICamera::screenSize - mJumpBtnRect.high, UICamera::screenSize - mJumpBtnRect.low};
}

void playerControlScript::OnFrame() {
    // Hanging, it ignores the finger, and turning and walking rest too.
    if (mRope) return Swing();
    Drag();
    ChooseClip();
    Turn();
    if (mMouseDown) Steer();
    ShowJoystick();
    if (isJumping && jumpForce == Vector3()) Catch(); // not what it has just let go
}

// ---- The finger ----

/// The first finger that isn't on the button for jumping.
bool playerControlScript::FindPointer() {
    for (const Input::Touch& touch : Input::Touches()) {
        const Vector2 fromTop{touch.position.x, UICamera::screenSize.y - touch.position.y};
        if (touch.phase == Input::Touch::Phase::Ended || mJumpBtnRect.Holds(fromTop)) continue;
        crntMouseMovePos = touch.position;
        return true;
    }
    return false;
}

/// The way from where it went down tells how fast, and its last bend where to.
void playerControlScript::Drag() {
    const bool isDown = FindPointer();
    if (isDown && !mMouseDown) {
        lMouseDownPos = crntMouseMovePos;
        lPlayerSpeed = 0;
    }
    mMouseDown = isDown;
    const Vector2 drag = crntMouseMovePos - lMouseDownPos;
    if (!isDown || drag.x == 0 || drag.y == 0) return;
    // A fortieth of the screen's diagonal counts as 1: at 1000 by 600 that is about 29 pixels, so
    // the full 10 is reached at about 292.
    lPlayerSpeed = std::clamp(drag.Length() / (UICamera::screenSize.Length() / 40), 1.0f, 10.0f);
    lPlayerOrientation = std::atan2(-drag.y, drag.x);
}

void playerControlScript::ShowJoystick() {
    const auto show = [this](Object* part, const Vector2& pixel) {
        if (!part) return;
        part->SetActive(mMouseDown);
        // With the finger up there is no camera to ask for, and the parts are only hidden.
        if (const UICamera* const camera = mMouseDown ? UICamera::Of(*part) : nullptr)
            part->SetPosition(camera->ToWorld(pixel));
    };
    show(joystickBase.Get(), lMouseDownPos);
    show(joystickKnob.Get(), crntMouseMovePos);
}

// ---- How it goes ----

void playerControlScript::Show(const char* clip, float pace) {
    if (!anim) return;
    (*anim)[clip].speed = pace;
    // Fading in again each frame would keep restarting the clip; its speed is set above in either
    // case, so a running clip follows the pace.
    if (!anim->IsPlaying(clip)) anim->CrossFade(clip, 0.2f);
}

void playerControlScript::ChooseClip() {
    constexpr float change = 0.3f; // share of the way between small steps and long ones, each tenth of a second
    const bool isSmall =
        mMouseDown ? lPlayerSpeed < 2 : Input::IsDown(Key::LeftShift) || Input::IsDown(Key::RightShift);
    // This makes 3 a second, so the change from long steps to small ones takes a third of a
    // second.
    smallSteps = MoveTowards(smallSteps, isSmall ? 1 : 0, change * Time::Delta() * 10);
    // Each gait has its own range: a drag of 1 gives 0.5 and 1.9 gives 0.95 for small steps, then
    // 2 starts again at 0.5 for long ones, which reach 1.5 at 4.
    const float dragged = std::clamp((lPlayerSpeed < 2 ? lPlayerSpeed : lPlayerSpeed - 1) * 0.5f, 0.5f, 1.5f);
    const float pace = mMouseDown ? dragged : 1;

    // The key starts the leap and the clip sustains it, so a short press is enough.
    isJumping = Input::IsDown(Key::Space) || (isJumping && anim && anim->IsPlaying("leap"));
    const bool isGoing = Input::IsDown(Key::W) || mMouseDown;
    move_speed = isGoing || isJumping ? Lerp(3.2f, 1.3f, smallSteps) * pace : 0;
    if (isJumping) Show("leap", 1);
    else if (isGoing) Show("walk", move_speed / 1.3f);
    else Show("idle");
}

void playerControlScript::Turn() {
    const float direction = float(Input::IsDown(Key::D)) - float(Input::IsDown(Key::A));
    object.Turn(direction * turnDegrees * Time::Delta(), Vector3::Up);
}

void playerControlScript::Steer() {
    const Object* const eye = follower ? follower->cameraObject.Get() : nullptr;
    const Vector3 ahead = eye ? eye->Forward() : Vector3::Forward;
    // A drag almost straight up has about -90 degrees and gives 0, along the camera's view; one to
    // the right gives about 90. Only the horizontal part of that view counts, which keeps the
    // figure upright.
    const float turn = lPlayerOrientation * 180 / std::numbers::pi_v<float> + 90;
    object.SetRotation(Quaternion::AngleAxis(turn, Vector3::Up) * Quaternion::Look(Horizontal(ahead)));
}

// ---- Ropes ----

constexpr float Hands = 2.1f; // metres above its feet

void playerControlScript::Catch() {
    constexpr float reach = 1.2f; // metres
    const Vector3 hands = object.Position() + Vector3::Up * Hands;
    // The first rope within reach is taken, even if another is nearer.
    for (Rope* const rope : Object::FindAll<Rope>())
        if (Distance(rope->End(), hands) < reach) return HoldOnTo(rope);
}

void playerControlScript::HoldOnTo(Rope* rope) {
    // Must come before mRope is replaced: the rope's speed is what it flies off with.
    if (mRope) jumpForce = mRope->Velocity();
    // The run-up goes into the rope as its first swing.
    if (rope) rope->Push(object.Forward() * move_speed);
    mRope = rope;
    isJumping = hasJumped = false;
    if (follower) follower->m_cameraPlace = rope ? 2 : 0;
}

/// Like a child on a swing, it gains most where it is fast already.
void playerControlScript::Swing() {
    constexpr float push = 2.5f; // m/s²
    const float way = float(Input::IsDown(Key::W)) - float(Input::IsDown(Key::S));
    mRope->Push(object.Forward() * (way * push * Time::Delta()));
    Show("leap", 0);
    // Space may still be down from the leap that brought it here, so it has to come up once before
    // it can let go.
    if (!Input::IsDown(Key::Space)) hasJumped = true;
    else if (hasJumped) HoldOnTo(nullptr);
}

void playerControlScript::OnLateFrame() {
    constexpr float falling = 9.8f; // m/s
    const float seconds = Time::Delta();
    if (!controller || seconds == 0) return;
    // Feet go 2.1 m below the rope's end; the difference to where it stands now is the move.
    if (mRope) return controller->Move(mRope->End() - Vector3::Up * Hands - object.Position());
    // On foot it is pressed down at a constant speed, which holds it to slopes and steps; in a
    // leap it only goes forward.
    if (jumpForce == Vector3()) // on its own feet
        return controller->Move((object.Forward() * move_speed - Vector3::Up * (isJumping ? 0 : falling)) * seconds);
    controller->Move(jumpForce * seconds);
    // Here the same number is an acceleration: let go at 4.9 m/s upwards, it rises for half a
    // second and then falls.
    jumpForce -= Vector3::Up * (falling * seconds);
    if (!controller->IsGrounded()) return;
    // Zero hands it back to walking and lets it catch ropes again.
    jumpForce = {};
    isJumping = false;
}
