#include "game/session/detectors/RizidCalculator.h"

#include "game/core/Playing.h"
#include "platform/physics/RigidBody.h"

static const Register<RizidCalculator> registerRizidCalculator;

void RizidCalculator::Describe(Description<RizidCalculator>& drift) { drift.Fields<&RizidCalculator::maxPauseTime>(); }

void RizidCalculator::OnStart() {
    visual = object.Get<CarVisuals>();
    car = object.Get<CarControl>();
    Playing::begins.Listen(*this, &RizidCalculator::BeginAnew);
}

void RizidCalculator::BeginAnew() { skidTime = pauseTime = 0; }

void RizidCalculator::OnFrame() {
    if (!visual || !car || !car->rigidbody()) return;
    constexpr float slowest = 20;        // m/s
    constexpr float straightness = 0.9f; // cosine between where it goes and where it points
    const Vector3 velocity = car->rigidbody()->Velocity();
    const float speed = velocity.Length();
    stright = Dot(velocity, object.Forward()) > straightness * speed;
    skiding = std::ranges::any_of(visual->m_wheelData, [](const auto& wheel) { return wheel.skidValue > 0; });

    if (skiding && !stright && speed >= slowest) {
        skidTime += Time::Delta();
        pauseTime = maxPauseTime;
        return;
    }
    pauseTime -= Time::Delta();
    if (pauseTime <= 0) skidTime = 0;
}
