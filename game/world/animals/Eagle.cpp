#include "game/world/animals/Eagle.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/Playing.h"
#include "game/session/Tricks.h"
#include "platform/animation/Animation.h"
#include "platform/audio/AudioSource.h"
#include "platform/base/Random.h"
#include "platform/net/NetworkView.h"
#include "platform/net/Rooms.h"
#include "platform/physics/Physics.h"

static const Register<Eagle> registerEagle;
static const Register<EagleCall> registerEagleCall;

void Eagle::Describe(Description<Eagle>& eagle) { eagle.Fields<&Eagle::speed>(); }

static std::vector<Vector3> PlacesNamed(const std::string& name) {
    std::vector<Vector3> places;
    while (const Object* const place = Object::Find(name + std::to_string(places.size() + 1)))
        places.push_back(place->Position());
    return places;
}

void Eagle::OnStart() {
    anim = object.GetInChildren<Animation>();
    LandPoints = PlacesNamed("eagleLand_");
    FlyingPoints = PlacesNamed("eagleFly_");
    if (!LandPoints.empty() && object.Position() == Vector3()) object.SetPosition(LandPoints.front());
    home = object.WorldPose();
    Playing::begins.Listen(*this, &Eagle::GoHome);
}

void Eagle::GoHome() {
    seat = nullptr;
    way = {};
    object.SetWorldPose(home);
    if (anim) anim->Play("idle");
}

// ---- Where it flies ----

static const Vector3& OneOf(const std::vector<Vector3>& places) {
    return places[std::size_t(Random::Below(int(places.size())))];
}

/// Its places lie on the bare land, over which there may be ice or snow.
static Vector3 OnGround(const Vector3& place) {
    constexpr float deep = 3; // metres
    const auto ground =
        Physics::Raycast(place + Vector3::Up * deep, -Vector3::Up, 2 * deep, {.layers = MaskOf("ground")});
    return ground ? ground->point : place;
}

void Eagle::TakeOff() {
    seat = nullptr;
    shyUntil = Time::Now() + 4;
    if (LandPoints.empty() || FlyingPoints.empty()) return;
    const Vector3 over = OneOf(FlyingPoints);
    Fly(over, OnGround(OneOf(LandPoints)));
}

void Eagle::ComeTo(Object& newSeat) {
    seat = &newSeat;
    Fly(Lerp(object.Position(), newSeat.Position(), 0.5f) + Vector3::Up * 35, newSeat.Position());
}

void Eagle::Fly(const Vector3& over, const Vector3& goal) {
    way = {};
    for (const Vector3& point : {object.Position(), over, goal}) way.AddPoint(point);
    flyT = currentSpeed = 0;
    if (anim) anim->CrossFade("fly", 0.2f);
    if (AudioSource* const voice = object.Get<AudioSource>()) voice->Play();
}

void Eagle::OnTriggerEnter(Collider& other) {
    if (!seat && Time::Now() > shyUntil && NetworkRigidbody::Of(other)) TakeOff();
}

// ---- How ----

void Eagle::OnLateFrame() {
    if (IsFlying()) Step();
    else if (seat) object.SetWorldPose(seat->WorldPose());
}

void Eagle::Step() {
    constexpr float landing = 12; // metres before the end
    const float length = std::max(way.PathLength(), 0.1f), before = flyT;
    currentSpeed = std::min(currentSpeed + speed * Time::Delta(), speed);
    flyT = std::min(flyT + Time::Delta() * currentSpeed / length, 1.0f);
    const Vector3 place = way.GetInterpolatedPoint(flyT);
    const Vector3 step = place - object.Position();
    const bool isSinking = step.y < 0;
    object.SetPosition(place);
    if (Horizontal(step).Length() > 0.01f) object.SetRotation(Quaternion::Look(Horizontal(step)));

    const float landsAt = 1 - landing / length;
    if (anim && flyT >= landsAt && (before < landsAt || before == 0)) anim->CrossFade("land", 0.4f);
    else if (anim && flyT < landsAt) {
        const char* const style = isSinking ? "glide" : "fly";
        if (!anim->IsPlaying(style)) anim->CrossFade(style, 0.6f);
    }
    if (flyT < 1) return;
    way = {};
    if (anim) anim->CrossFade("idle", 0.5f);
}

// ---- Cars that call it ----

void EagleCall::Describe(Description<EagleCall>& call) {
    call.Fields<&EagleCall::MoveThreshold, &EagleCall::StayTime>();
    call.Calls<&EagleCall::CallEagle, &EagleCall::SendEagleAway>();
}

void EagleCall::OnStart() {
    seat = object.FindChild("Falconsit");
    Playing::begins.Listen(*this, &EagleCall::BeginAnew);
    Rooms::playerEntered.Listen(*this, &EagleCall::TellNewcomer);
    OnEnable();
}

/// The eagle is home again, also when the car hasn't moved since. Other players' cars still have it.
void EagleCall::BeginAnew() {
    if (std::exchange(eagleIsComming, false) && NetworkView::IsCopy(object)) CallEagle();
    still = 0;
}

void EagleCall::TellNewcomer(RoomPlayer& player) {
    const bool isHere = eagleIsComming && seat && Eagle::instance && Eagle::instance->WasCalledTo(*seat);
    NetworkView* const view = isHere ? NetworkView::ToCopiesOf(object) : nullptr;
    if (view) view->Call<&EagleCall::CallEagle>(player);
}

/// Again and again in a replay, whose cars come and go.
void EagleCall::OnEnable() {
    constexpr float patience = 10; // seconds before the first call
    if (!Eagle::instance || !seat) return;
    CallLater(patience, [this] { CallEvery(1, [this] { Check(); }); });
}

void EagleCall::Check() {
    moveAmount += Distance(std::exchange(lastPos, object.Position()), object.Position());
    if (moveAmount > MoveThreshold) {
        if (eagleIsComming) NetworkView::Everywhere<&EagleCall::SendEagleAway>(*this);
        moveAmount = 0;
        still = 0;
        return;
    }
    if (!Eagle::instance || !Playing::Now().IsGoingOn()) return; // who waits for his start doesn't rest
    if (++still >= StayTime && !eagleIsComming) NetworkView::Everywhere<&EagleCall::CallEagle>(*this);
    const bool isHis = Playing::Now().playerCar.Get() == &object; // it visits others as well
    if (!isHis || !Eagle::instance->WasCalledTo(*seat) || !Eagle::instance->IsSeated()) return;
    Tricks::instance->EagleSits();
}

void EagleCall::CallEagle() {
    if (!Eagle::instance || !seat) return;
    eagleIsComming = true;
    Eagle::instance->ComeTo(*seat);
}

void EagleCall::SendEagleAway() {
    const bool hasCalled = std::exchange(eagleIsComming, false);
    if (hasCalled && Eagle::instance && (!seat || Eagle::instance->WasCalledTo(*seat))) Eagle::instance->TakeOff();
}

void EagleCall::OnDisable() { SendEagleAway(); }
