#include "game/cars/CarCorrection.h"

#include "game/core/DataCompressor.h"
#include "platform/scene/Time.h"

#include <doctest/doctest.h>

namespace {

/// A car on a circle of 20 m at 12 m/s, as its owner tells it.
CarPackage OnCircle(double time) {
    constexpr float radius = 20, speed = 12;
    const float angle = static_cast<float>(time) * speed / radius;
    return {.position = Vector3(-std::cos(angle), 0, std::sin(angle)) * radius,
            .velocity = Vector3(std::sin(angle), 0, std::cos(angle)) * speed,
            .rotation = DataCompressor::Compress(Quaternion::AngleAxis(angle * RadiansToDegrees, Vector3::Up)),
            .angularVelocity = Vector3::Up * (speed / radius),
            .time = static_cast<float>(time)};
}

} // namespace

TEST_CASE("a copy is where its owner is by now, however long the way; packages may overtake each other") {
    for (const auto& [delay, near] : {std::pair(0.02, 0.02f), {0.06, 0.03f}, {0.2, 0.12f}}) {
        CAPTURE(delay);
        CarCorrection correction;
        CarMotion copy;
        float furthest = 0;
        for (int step = 0; step < 200; ++step) {
            const double now = 1 + step * double(Time::PhysicsStep);
            if (step % 2 == 0 && correction.Hear(OnCircle(now - delay)))
                copy = {.position = OnCircle(now - delay).position, .rotation = OnCircle(now - delay).Rotation()};
            if (step % 6 == 0) CHECK_FALSE(correction.Hear(OnCircle(now - delay - 0.1)));
            if (step > 50) furthest = std::max(furthest, Distance(copy.position, OnCircle(now).position));
            copy = CarCorrection::Lead(copy, correction.At(now), false);
            copy.position += copy.velocity * Time::PhysicsStep;
            copy.rotation =
                Quaternion::AngleAxis(copy.spin.Length() * Time::PhysicsStep * RadiansToDegrees, copy.spin) *
                copy.rotation;
        }
        CHECK(furthest < near + 0.03f); // this copy has no tyres that would bend its way within a step
        CHECK(AngleBetween(copy.rotation, OnCircle(1 + 200 * double(Time::PhysicsStep)).Rotation()) < 3);
    }
}

TEST_CASE("a car that was put somewhere else is told from one that drives; a silent one comes to rest") {
    CarCorrection correction;
    CHECK(correction.Hear(OnCircle(1))); // the first
    CHECK_FALSE(correction.Hear(OnCircle(1.033)));
    CHECK_FALSE(correction.Hear(OnCircle(1.5))); // some were lost
    CarPackage moved = OnCircle(1.533);
    moved.position += Vector3(4, 0, 0);
    CHECK(correction.Hear(moved));
    moved.rotation = DataCompressor::Compress(Quaternion::Euler({0, 0, 90}) * moved.Rotation());
    moved.time += 0.01f;
    CHECK(correction.Hear(moved)); // it lay on its side, and was put on its wheels

    CHECK(correction.At(1.6).velocity.Length() > 10);
    CHECK(correction.At(3).velocity == Vector3::Zero);
    CHECK(Distance(correction.At(30).position, moved.position) < 12 * CarCorrection::LongestGuess + 0.01f);
}

TEST_CASE("a copy that is pushed gives way, and is drawn back gently") {
    CarCorrection correction;
    correction.Hear({.rotation = DataCompressor::Compress(Quaternion()), .time = 1});
    const CarMotion pushed{.position = {1, 0, 0}, .velocity = {5, 0, 0}};
    CHECK(CarCorrection::Lead(pushed, correction.At(1), true).velocity.x > 4.7f);
    CHECK(CarCorrection::Lead(pushed, correction.At(1), false).velocity.x < 0);
}

TEST_CASE("uneven frames don't make the cars' clock stumble; a pause does") {
    SteadyRoomTime clock;
    for (int frame = 0; frame < 600; ++frame) clock.Follow(100 + frame / 60.0 + (frame % 2 ? 0.004 : 0), frame / 60.0);
    CHECK(clock.At(10) == doctest::Approx(110.002).epsilon(0.00001));
    clock.Follow(115, 10);
    CHECK(clock.At(10) == 115);
}
