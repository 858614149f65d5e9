/*
 * Runs a pedestrian frame by frame as one of three: leaping, getting over it, or walking his
 * round. leap.seconds and recovering tell which. LookOut fills leap from what WayOutOf finds, Fly
 * uses it up and then sets recovering, and once that has run out Stroll heads for way[next]. Cars
 * are looked for before he scolds or walks, so a second one can chase him off while he still
 * recovers.
 */
#include "game/world/people/Passerby.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/world/paths/PathTrigger.h"
#include "platform/animation/Animation.h"
#include "platform/audio/AudioSource.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"
#include "platform/physics/Walker.h"

static const Register<Passerby> registerPasserby;

void Passerby::Describe(Description<Passerby>& passerby) {
    passerby.Fields<&Passerby::way, &Passerby::path, &Passerby::speed>();
}

void Passerby::OnStart() {
    walker = object.Get<Walker>();
    anim = object.GetInChildren<Animation>();
    // Without a path, or with an empty one, he keeps his own places and begins with the first; on
    // a path he begins with the nearest.
    const std::vector<Vector3>* const shared = path.empty() ? nullptr : PathTrigger::GetPath(path);
    if (!shared || shared->empty()) return;
    way = *shared;
    const auto distance = [&](const Vector3& place) { return Distance(place, object.Position()); };
    next = std::size_t(std::ranges::min_element(way, {}, distance) - way.begin());
}

void Passerby::OnFrame() {
    if (Time::Delta() == 0) return;
    if (leap.seconds > 0) return Fly();
    LookOut();
    if (leap.seconds > 0) return;
    recovering -= Time::Delta();
    if (recovering > 0) {
        if (offender) FaceTo(offender->Position() - object.Position(), 360);
        // Of the 2.4 seconds after landing, the first 0.8 start no new clip.
        if (recovering < 1.6f) Show("scold");
    } else if (way.empty()) Show("idle");
    else Stroll();
}

// ---- Cars ----

/// Aside, as far and as fast as it takes; none while the car doesn't come too near.
std::optional<Passerby::Leap> Passerby::WayOutOf(const NetworkRigidbody& car) const {
    constexpr float inSight = 40, foresight = 0.65f;                // metres; seconds
    constexpr float halfLength = 2.6f, safe = 2.4f, farAway = 3.6f; // metres from the line on which the car goes
    const Vector3 way = Horizontal(object.Position() - car.object.Position());
    const Vector3 velocity = Horizontal(car.rigidbody()->Velocity());
    const float distance = way.Length(), pace = velocity.Length();
    if (distance > inSight || std::abs(object.Position().y - car.object.Position().y) > 4) return {};
    // Below 1 m/s the velocity gives no dependable direction, so the car's nose does.
    const Vector3 ahead = pace > 1 ? velocity / pace : Horizontal(car.object.Forward()).Normalized();
    const float along = Dot(way, ahead);
    const Vector3 aside = way - ahead * along;
    const float secondsLeft = (along - halfLength) / std::max(pace, 1.0f);
    // A car slower than 1 m/s counts by distance alone. One at 10 m/s with along at 7.6 has (7.6 -
    // 2.6) / 10 = 0.5 seconds left, less than foresight, so he leaps if he is within 2.4 metres of
    // its line.
    if (pace < 1 ? distance > safe : along < -halfLength || secondsLeft > foresight || aside.Length() > safe) return {};

    const Vector3 right = Cross(Vector3::Up, ahead);
    Vector3 direction = Dot(aside, right) < 0 ? -right : right;
    // One metre from the line he goes 2.6 metres, or 4.6 if a wall sends him across.
    float metres = farAway - aside.Length();
    const Vector3 chest = object.Position() + Vector3::Up;
    if (Physics::Raycast(chest, direction, metres, {.layers = MaskOf("wall", "Buildings", "Default")})) {
        direction = -direction; // across, in front of the car
        metres = farAway + aside.Length();
    }
    // He lands before the car is there: 0.5 seconds left give 0.425, so 2.6 metres take 6.1 m/s.
    // Beside the car secondsLeft can be negative; the lower bound keeps the time above zero, as
    // the division and OnFrame need.
    const float seconds = std::clamp(secondsLeft * 0.85f, 0.2f, 0.55f);
    return Leap{direction, metres / seconds, seconds};
}

void Passerby::LookOut() {
    for (const NetworkRigidbody* const car : NetworkRigidbody::all) {
        const std::optional<Leap> way = WayOutOf(*car);
        if (!way) continue;
        leap = *way;
        offender = car->object;
        object.SetRotation(Quaternion::Look(leap.direction));
        // Show passes over a clip that still plays, so a leap soon after another has to stop it
        // first.
        if (anim) anim->Stop();
        if (AudioSource* const robe = object.Get<AudioSource>()) robe->Play();
        return Show("leap");
    }
}

void Passerby::Fly() {
    constexpr float gettingUp = 2.4f; // seconds, with some words for the driver
    walker->Move(leap.direction * (leap.speed * Time::Delta()) - Vector3::Up * (4 * Time::Delta()));
    leap.seconds -= Time::Delta();
    if (leap.seconds > 0) return;
    recovering = gettingUp;
    if (!way.empty()) next = (next + 1) % way.size(); // the car may stand in his way
}

// ---- Walks ----

void Passerby::Stroll() {
    constexpr float there = 0.5f, patience = 2; // metres; seconds in front of an obstacle
    const Vector3 before = object.Position(), rest = Horizontal(way[next] - before);
    if (rest.Length() < there || stuck > patience) {
        next = (next + 1) % way.size();
        stuck = 0;
        return;
    }
    Show("walk");
    FaceTo(rest, 240);
    const Vector3 step = object.Forward() * (speed * Time::Delta());
    if (!walker->IsGrounded() || !Tread(step)) walker->Move(step - Vector3::Up * (4 * Time::Delta()));
    // Less than 30 percent of the intended step counts as stuck: at 0.02 seconds a frame, 7.8 of
    // 26 millimetres. One frame of real movement starts the count again.
    const bool moves = Horizontal(object.Position() - before).Length() > speed * Time::Delta() * 0.3f;
    stuck = moves ? 0 : stuck + Time::Delta();
}

/// Where the way is free and even. There a look ahead and one down tell as much as a Walker feels, at a tenth of its cost.
bool Passerby::Tread(const Vector3& step) {
    constexpr float knee = 0.5f, evenness = 0.9f; // metres; height of the normal at 25 degrees
    const auto& body = *object.Get<CapsuleCollider>();
    const Vector3 from = object.Position() + Vector3::Up * knee;
    if (Physics::Raycast(from, step, body.radius + step.Length(), {.layers = AllLayers})) return false;
    // Reaches from knee height to half a metre below his feet; a deeper drop is left to the
    // Walker.
    const auto ground = Physics::Raycast(from + step, -Vector3::Up, knee * 2, {.layers = AllLayers});
    if (!ground || ground->normal.y < evenness) return false;
    // With a radius of 0.3 and a normal of 0.9 that is 0.3 / 0.9 - 0.3 = 0.033 metres; on level
    // ground it is 0.
    const float lift = body.radius / ground->normal.y - body.radius; // its round end rests on the slope beside his feet
    object.SetPosition(ground->point + Vector3::Up * lift);
    return true;
}

void Passerby::FaceTo(const Vector3& direction, float degreesPerSecond) {
    if (Horizontal(direction).Length() < 0.01f) return;
    const Quaternion wanted = Quaternion::Look(Horizontal(direction));
    object.SetRotation(TurnTowards(object.Rotation(), wanted, degreesPerSecond * Time::Delta()));
}

void Passerby::Show(const char* clip) {
    if (anim && !anim->IsPlaying(clip)) anim->CrossFade(clip, 0.2f);
}
