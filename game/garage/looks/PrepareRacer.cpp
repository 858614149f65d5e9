/*
 * Moves the figure at the wheel and dresses it. OnStart finds the car and its parts and sets up
 * the poses; OnFrame turns the steering into a gradual lean, which weighs the poses against each
 * other. OnLateFrame then bends the arm towards the flag, over what the Animation has done to the
 * bones. The lean also sways the flag, so the order of the two matters.
 */
#include "game/garage/looks/PrepareRacer.h"

#include "game/cars/addons/CarInterior.h"
#include "game/cars/addons/CarVisuals.h"
#include "game/cars/physics/CarControl.h"
#include "game/core/Playing.h"
#include "game/garage/looks/DriverLooks.h"
#include "game/garage/looks/Flags.h"
#include "platform/animation/Animation.h"
#include "platform/scene/Time.h"

static const Register<PrepareRacer> registerPrepareRacer;

void PrepareRacer::Describe(Description<PrepareRacer>& racer) {
    racer.Fields<&PrepareRacer::head, &PrepareRacer::helmet, &PrepareRacer::flagArm>();
}

void PrepareRacer::Init(const std::string& body, const std::string&, const std::string& helmetName,
                        std::string_view country) {
    // Searches the parents instead of using carControl, so it doesn't depend on OnStart. The
    // figure has to hang on its car by then, or it gets nothing to wear.
    if (!object.GetInParents<CarControl>()) return Debug::LogError("CarControl script not found on car.");
    WearSuit(object, body);
    if (helmet) PutHelmet(*helmet, helmetName);
    SetTeamFlag(country);
}

void PrepareRacer::SetTeamFlag(std::string_view team) {
    const CarControl* const car = object.GetInParents<CarControl>();
    if (!car) return;
    for (FlagAnimation* flag : car->object.GetAllInChildren<FlagAnimation>()) flag->SetCountry(team);
}

void PrepareRacer::showTheFlag() {
    if (!flag) return;
    flag->Raise();
    // Skips the gradual reach. Unless the car's flagOut is set, OnLateFrame moves the arm back
    // from here.
    held = 1;
}

void PrepareRacer::OnStart() {
    carControl = object.GetInParents<CarControl>();
    visuals = object.GetInParents<CarVisuals>();
    animation = object.Get<Animation>();
    flag = object.Parent() ? object.Parent()->GetInChildren<FlagAnimation>() : nullptr;
    // The sway is applied to this rotation in each frame; applied to the current one, it would add
    // up.
    if (flag) flagRest = flag->object.LocalRotation();
    if (CarInterior* const interior = object.GetInParents<CarInterior>()) interior->AddCoarse(head);
    if (!animation) return;
    (*animation)["idle"].loops = true;
    for (const char* side : {"left", "right"}) {
        Animation::State& pose = (*animation)[side];
        // Both clips stand still at their last moment, and only their weights change later. The
        // assignment replaces the whole state, so the length has to be carried over.
        pose = {.time = pose.length, .speed = 0, .layer = 1, .isOn = true, .length = pose.length};
    }
}

void PrepareRacer::OnFrame() {
    if (!carControl || !animation) return;
    constexpr float leansPerSecond = 4;           // keys steer at once, people don't
    const bool isFar = visuals && visuals->isFar; // then he sits still, once he sits
    // The Animation stays on for the first far frame, so that he takes his pose before it stops.
    // Near, far, far, near gives on, on, off, on.
    animation->SetEnabled(!std::exchange(wasFar, isFar) || !isFar);
    // From full left to full right takes half a second. A lean of -0.5 gives "left" a weight of
    // 0.5 and "right" none.
    lean = MoveTowards(lean, carControl->steerInput, leansPerSecond * Playing::SettlingDelta());
    (*animation)["left"].weight = std::max(-lean, 0.0f);
    (*animation)["right"].weight = std::max(lean, 0.0f);
}

void PrepareRacer::OnLateFrame() {
    if (!carControl || !flag || !flagArm || (visuals && visuals->isFar)) return;
    constexpr float reachesPerSecond = 4;
    held = MoveTowards(held, carControl->flagOut ? 1 : 0, reachesPerSecond * Playing::SettlingDelta());
    if (held > 0) HoldFlag();
}

/// Turns a bone, which lies along its own y axis, towards a point.
static void Point(Object& bone, const Vector3& to) {
    const Vector3 way = to - bone.Position(), up = bone.Up();
    // The cross product stands upright on both directions, so turning about it is the shortest way
    // from one to the other.
    bone.SetRotation(Quaternion::AngleAxis(AngleBetween(up, way), Cross(up, way)) * bone.Rotation());
}

void PrepareRacer::HoldFlag() {
    // The bones are found by their place, not by name: forearm and hand each have to be the first
    // child.
    Object& forearm = *flagArm->Children().front();
    Object& hand = *forearm.Children().front();
    // The time is wrapped while it is still a double, so that the sine stays smooth after long
    // play.
    const float sway = 5 * std::sin(float(std::fmod(Time::Now() * 2.6, 2 * std::numbers::pi))) + 16 * lean; // degrees
    flag->object.SetLocalRotation(flagRest * Quaternion::Euler({0, 0, sway}));

    // The elbow lies where both bones meet, and as far back as it can, so that the arm clears the door.
    constexpr float grip = 0.1f; // metres above the pole's end
    const Vector3 shoulder = flagArm->Position();
    const Vector3 goal = Lerp(hand.Position(), flag->object.Position() + flag->object.Up() * grip, held);
    const float upper = Distance(shoulder, forearm.Position()), lower = Distance(forearm.Position(), hand.Position());
    // Two bones can't span more than their sum or less than their difference. With 0.3 and 0.25
    // the distance is kept from 0.06 to 0.549, so a flag out of reach gives an almost straight
    // arm.
    const float way = std::clamp(Distance(shoulder, goal), std::abs(upper - lower) + 0.01f, upper + lower - 0.001f);
    const Vector3 along = (goal - shoulder).Normalized();
    const Vector3 back = (along * Dot(object.Forward(), along) - object.Forward()).Normalized();
    // The law of cosines tells how far along the way the elbow lies. Bones of 0.3 and 0.4 and a
    // way of 0.5 give 0.18, and the root below then puts it 0.24 to the back.
    const float share = (upper * upper - lower * lower + way * way) / (2 * way);
    Point(*flagArm, shoulder + along * share + back * std::sqrt(std::max(upper * upper - share * share, 0.0f)));
    // Turning the upper arm has moved the elbow, so the forearm can be pointed only now.
    Point(forearm, goal);
}
