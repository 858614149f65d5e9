#include "tests/support/BallHunter.h"

#include "game/multiplayer/match/NetworkBall.h"
#include "platform/physics/Gravity.h"

static const Register<BallHunter> registerBallHunter;

/// Behind the ball as seen from the goal that he wants to hit, the closer to it the nearer he is.
Vector3 BallHunter::Aim(const Vector3& ball) const {
    for (const FootballGoal* const goal : FootballGameController::Instance->goals) {
        if (goal->Team == team) continue;
        const float behind = std::min(Distance(ball, object.Position()) * 0.5f, 9.0f); // metres
        return ball - (goal->object.Position() - ball).Normalized() * behind;
    }
    return ball;
}

Beginner::Keys BallHunter::Decide(const Vector3& way) {
    const float angle = Aside(object, way), aside = std::abs(angle), speed = object.Get<CarControl>()->Speed();
    const int towards = angle > 0 ? 1 : -1;
    stuckFor = speed < 1 && Time::Now() > backsUntil ? stuckFor + 0.2f : 0;
    if (stuckFor > 1) backsUntil = Time::Now() + 1.5;
    if (Time::Now() < backsUntil) return {.steer = -towards, .gas = true, .back = true};
    const float fitting = aside > 60 ? 9 : aside > 25 ? 13 : 22; // m/s
    return {.steer = aside > 8 ? towards : 0, .gas = fitting > speed, .brake = speed > fitting + 5};
}

void BallHunter::OnFrame() {
    const NetworkBall* const ball = NetworkBall::MyBall.Get();
    if (!ball || !ball->object.IsActive() || Time::Now() < nextChange) return;
    nextChange = Time::Now() + 0.2;
    object.GetOrAdd<Beginner>().Hold(Decide(Aim(ball->object.Position()) - object.Position()));
}
