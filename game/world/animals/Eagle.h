#pragma once

#include "game/core/Splines.h"
#include "platform/physics/Collider.h"
#include "platform/scene/Only.h"

class Animation;
struct RoomPlayer;

/// Rests where the level puts it, flees from cars that touch it, and comes to those that stand still. Its resting
/// places and those over which it flies are the level's "eagleLand_1", "eagleFly_1" and so on.
class Eagle : public Component {
public:
    static inline Only<Eagle> instance;

    float speed = 12; // m/s

    void TakeOff();               // to another resting place
    void ComeTo(Object& newSeat); // and stays there
    bool IsSeated() const { return seat && !IsFlying(); }
    bool WasCalledTo(const Object& place) const { return seat.Get() == &place; } // and by no other car since

    static void Describe(Description<Eagle>& eagle);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnLateFrame() override; // after the car on which it sits
    void OnTriggerEnter(Collider& other) override;

private:
    bool IsFlying() const { return way.GetNumPoints() > 0; }
    void Fly(const Vector3& over, const Vector3& goal);
    void Step();
    void GoHome(); // with each new game

    std::vector<Vector3> LandPoints, FlyingPoints;
    Ref<Animation> anim;
    Pose home;
    Ref<Object> seat; // on a car
    BezierCurve way;
    float flyT = 0, currentSpeed = 0; // along the way, 0 to 1; m/s
    double shyUntil = 0;              // game time; who has just fled isn't frightened again
};

/// On a car: calls the eagle to its bonnet when it has stood still for a while. Among players each car's owner tells
/// when, or everybody would see the eagle on another car.
class EagleCall : public Component {
public:
    float MoveThreshold = 0.1f; // metres that count as moving
    int StayTime = 5;           // seconds

    void CallEagle();
    void SendEagleAway();

    static void Describe(Description<EagleCall>& call);
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void BeginAnew();
    void TellNewcomer(RoomPlayer& player);
    void Check();

    Ref<Object> seat;
    Vector3 lastPos;
    float moveAmount = 0; // since it last stood
    int still = 0;        // seconds
    bool eagleIsComming = false;
};
