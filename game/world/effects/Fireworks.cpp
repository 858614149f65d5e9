/*
 * Sends up rockets in front of the onlooker and bursts each into a ball of stars. OnFrame counts
 * down to the next Launch, moves the rockets, emits a spark for each, and calls Burst when a fuse
 * has run out. Rockets are plain records in a list; all that one sees of them goes through the one
 * ParticleSystem found in OnStart, which the object therefore has to carry.
 */
#include "game/world/effects/Fireworks.h"

#include "platform/render/ParticleSystem.h"

static const Register<Fireworks> registerFireworks;

void Fireworks::Describe(Description<Fireworks>& fireworks) {
    using F = Fireworks;
    fireworks.Fields<&F::distance, &F::height, &F::rest, &F::colors, &F::bang>();
}

void Fireworks::OnStart() { stars = object.Get<ParticleSystem>(); }

void Fireworks::Launch() {
    constexpr float rise = 0.9f, aside = 32; // seconds, degrees
    const Pose onlooker = Onlooker();
    const Vector3 way =
        onlooker.rotation * Quaternion::Euler({0, AmbientDice::Between(-aside, aside), 0}) * Vector3::Forward;
    // Only the sideways part of this place is used: the rocket starts at the height of the object,
    // even if the player looks up.
    const Vector3 from = onlooker.position + way * (distance * AmbientDice::Between(0.7f, 1.3f));
    // Needs at least one colour, which OnFrame checks. With three, the number lies between 0 and
    // 2.99 and is cut to 0, 1 or 2; the 0.01 keeps it off the end.
    const Color& color = colors[std::size_t(AmbientDice::Between(0, float(colors.size()) - 0.01f))];
    // No gravity acts on a rocket, so speed times fuse is the height of the burst: 16 m in 0.9 s
    // takes about 17.8 m/s.
    const float pace = height * AmbientDice::Between(0.7f, 1.2f) / rise;
    rockets.push_back({{from.x, object.Position().y, from.z}, Vector3::Up * pace, rise, color});
}

void Fireworks::OnFrame() {
    const float seconds = Time::Delta();
    untilNext -= seconds;
    if (untilNext <= 0 && !colors.empty()) {
        untilNext = rest * AmbientDice::Between(0.5f, 1.5f);
        Launch();
    }
    for (Rocket& rocket : rockets) {
        rocket.place += rocket.velocity * seconds;
        rocket.fuse -= seconds;
        // The spark has less than half of the rocket's speed and so falls behind it as a tail.
        stars->Emit({.position = rocket.place,
                     .velocity = rocket.velocity * 0.4f,
                     .life = 0.4f,
                     .size = 0.25f,
                     .color = {1, 0.8f, 0.5f, 0.7f}});
        if (rocket.fuse <= 0) Burst(rocket);
    }
    // The same test as for the burst, and after it, so each rocket bursts just once.
    std::erase_if(rockets, [](const Rocket& rocket) { return rocket.fuse <= 0; });
}

/// Evenly to all sides, as a ball of stars.
void Fireworks::Burst(const Rocket& rocket) {
    constexpr int count = 110;
    constexpr float goldenAngle = 2.39996f;
    const float speed = AmbientDice::Between(22, 32); // m/s
    for (int i = 0; i < count; ++i) {
        // Equal steps in height cut a ball into bands of equal area, and the golden angle, in
        // radians, keeps the stars of neighbouring bands apart. The heights run from about 0.99
        // down to -0.99; out is the radius of the circle at that height.
        const float up = 1 - 2 * (float(i) + 0.5f) / count, out = std::sqrt(1 - up * up), turn = float(i) * goldenAngle;
        stars->Emit(rocket.place, Vector3(out * std::cos(turn), up, out * std::sin(turn)) * speed, 1, rocket.color);
    }
    Audio::PlayAt(bang, rocket.place, 0.8f, AmbientDice::Between(0.85f, 1.2f), 320);
}
