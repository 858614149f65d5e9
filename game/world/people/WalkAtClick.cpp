/*
 * Two components that answer a tap, both through Tapped and Carries. WalkAtClick puts pointObject
 * where the tap hit and walks there over the next frames, until isOnItsWay is cleared. ChatOnClick
 * goes from Idle to Aiming when a partner is tapped, and to ShowDialogs when that partner faces
 * it.
 */
#include "game/world/people/WalkAtClick.h"

#include "platform/animation/Animation.h"
#include "platform/input/Input.h"
#include "platform/physics/Collider.h"
#include "platform/physics/Walker.h"
#include "platform/render/Camera.h"
#include "platform/render/Model.h"

static const Register<WalkAtClick> registerWalkAtClick;
static const Register<ChatOnClick> registerChatOnClick;

/// What the player has tapped in this frame.
static std::optional<RayHit> Tapped(float reach) {
    const Camera* const eye = Camera::Main();
    const auto& touches = Input::Touches();
    // Just the first touch counts, and only in the frame in which it begins, so holding or
    // dragging chooses nothing.
    if (!eye || touches.empty() || touches.front().phase != Input::Touch::Phase::Began) return {};
    const Camera::Ray ray = eye->RayThrough(touches.front().position);
    return Physics::Raycast(ray.from, ray.direction, reach);
}

static bool Carries(const Object& object, std::string_view className) {
    return std::ranges::any_of(object.Components(),
                               [&](const auto& component) { return component->Class().name == className; });
}

// ---- Walking ----

void WalkAtClick::Describe(Description<WalkAtClick>& walker) {
    using W = WalkAtClick;
    walker.Fields<&W::pointObject, &W::locomotionObject, &W::reachDist, &W::rayLength, &W::speed,
                  &W::excludeObjectsHasComponent>();
}

void WalkAtClick::OnStart() {
    agent = &object.GetOrAdd<Walker>();
    // Without clips Show does nothing, but walking still works, as agent is set before.
    if (!locomotionObject) return Debug::Log("GoTo : locomation object is null");
    anim_ = locomotionObject->Get<Animation>();
    if (!anim_ || !anim_->model) return Debug::Log("GoTo : no animation found : try to fix locomation object");
    const auto either = [this](const char* small, const char* large) -> std::string {
        return anim_->model->FindClip(small) ? small : anim_->model->FindClip(large) ? large : "";
    };
    walkAnim = either("walk", "Walk");
    idleAnim = either("idle", "Idle");
    Show(idleAnim);
}

void WalkAtClick::Choose() {
    const auto hit = Tapped(rayLength);
    const auto isNoGround = [&](const std::string& name) { return Carries(hit->collider->object, name); };
    // hit has to be tested first, since isNoGround reads it.
    if (!hit || !pointObject || std::ranges::any_of(excludeObjectsHasComponent, isNoGround)) return;
    pointObject->SetPosition(hit->point);
    isOnItsWay = true;
}

void WalkAtClick::OnFrame() {
    Choose();
    const Vector3 way = pointObject ? pointObject->Position() - object.Position() : Vector3(), flat = Horizontal(way);
    // This can only clear the flag: after arrival it stands until the next tap, even if
    // pointObject is moved. Height is left out, so a mark above or below can be reached too.
    isOnItsWay &= flat.Length() > reachDist;
    Show(isOnItsWay ? walkAnim : idleAnim);
    if (!isOnItsWay) return;
    constexpr float turning = 360, falling = 4; // degrees a second; m/s
    object.SetRotation(TurnTowards(object.Rotation(), Quaternion::Look(flat), turning * Time::Delta()));
    // Goes where it faces, so it walks a curve while it turns. At 1.3 m/s and 360 degrees a second
    // its radius is 0.2 metres, within a reachDist of 0.5, so it can't circle the mark for ever.
    agent->Move((object.Forward() * speed - Vector3::Up * falling) * Time::Delta());
}

void WalkAtClick::Show(const std::string& clip) {
    if (anim_ && !clip.empty() && !anim_->IsPlaying(clip)) anim_->CrossFade(clip, 0.1f);
}

// ---- Talking ----

void ChatOnClick::Describe(Description<ChatOnClick>& chat) {
    chat.Fields<&ChatOnClick::rayLength, &ChatOnClick::AimSpeed>();
}

void ChatOnClick::OnFrame() {
    // Nothing happens here in ShowDialogs; a new partner can be picked once state, which is
    // public, is Idle again.
    if (state == ChattingState::Idle) Pick();
    else if (state == ChattingState::Aiming) Aim();
}

void ChatOnClick::Pick() {
    const auto hit = Tapped(rayLength);
    if (!hit || !Carries(hit->collider->object, "DialogSystemComponent")) return;
    currentPickedObject = &hit->collider->object;
    Debug::Log("currentPickedObject  : ", currentPickedObject->name);
    state = ChattingState::Aiming;
}

void ChatOnClick::Aim() {
    constexpr float nearEnough = 5; // degrees
    if (!currentPickedObject) return void(state = ChattingState::Idle);
    Object& partner = *currentPickedObject;
    const Vector3 way = partner.Position() - object.Position();
    if (way.Length() < 0.01f) return;
    const auto turn = [this](Object& who, const Vector3& towards) {
        const Quaternion goal = Quaternion::Look(Horizontal(towards));
        // Takes a share of the angle that is left, so it slows down towards the end: at 0.02
        // seconds a frame 4 percent, and from 90 degrees to under 5 in about 1.4 seconds.
        who.SetRotation(Slerp(who.Rotation(), goal, std::min(AimSpeed * Time::Delta(), 1.0f)));
        return AngleBetween(who.Rotation(), goal);
    };
    turn(object, way);
    // The partner's angle alone decides.
    if (turn(partner, way * -1) < nearEnough) state = ChattingState::ShowDialogs;
}
