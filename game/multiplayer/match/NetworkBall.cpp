/*
 * Lets the balls of several machines pass for one. The owner's machine moves its ball and tells
 * place, speed and time of its last hit, which the copies elsewhere take over in HearBall. The
 * ball with the latest hit leads; lastBallHitted and lastHitBallTime keep it for all balls on a
 * machine. In each physics step an own ball that doesn't lead is drawn after the leader by Follow.
 * A push by an own car takes the lead, and the master's ball takes it when the leader is gone or
 * silent.
 */
#include "game/multiplayer/match/NetworkBall.h"

#include "game/cars/CarStream.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/audio/AudioSource.h"
#include "platform/net/NetworkView.h"
#include "platform/net/Rooms.h"
#include "platform/physics/Physics.h"
#include "platform/physics/RigidBody.h"

static const Register<NetworkBall> registerNetworkBall;

void NetworkBall::Describe(Description<NetworkBall>& ball) {
    ball.State<&NetworkBall::TellBall, &NetworkBall::HearBall>();
}

// ---- What is told ----

Vector3 BallState::PositionAfter(float seconds) const {
    // At 10 m/s the first 0.05 s bring 0.5 m and the next, at 9 m/s, 0.45 m, so 0.1 s make 0.95 m.
    // Neither gravity nor walls are reckoned with.
    constexpr float step = 0.05f, slower = 0.9f; // what is left of its speed after each step
    // A straight line beyond 5 seconds keeps the loop to about a hundred steps.
    if (seconds > 5) return position + velocity * seconds;
    Vector3 place = position, speed = velocity;
    for (float left = seconds; left > 0; left -= step) {
        place = place + speed * std::min(left, step);
        speed = speed * slower;
    }
    return place;
}

// Read takes the fields in this order and these types, so both must change together.
void BallState::Write(BinaryWriter& stream) const {
    stream.Write(position);
    stream.Write(velocity);
    stream.Write<std::uint32_t>(hit);
    stream.Write<std::uint32_t>(told);
}

std::optional<BallState> BallState::Read(BinaryReader& stream) {
    BallState state;
    state.position = stream.ReadVector3();
    state.velocity = stream.ReadVector3();
    state.hit = stream.Read<std::uint32_t>();
    state.told = stream.Read<std::uint32_t>();
    // Checked only after all four fields are read, so the stream stands behind this state even
    // when it is refused.
    if (!IsPossible(state.position) || !IsPossible(state.velocity)) return std::nullopt;
    return state;
}

void NetworkBall::ShowToOthers() { object.Get<NetworkView>()->Show("BallOfOthers"); }

// It tells its own last hit, not the latest of all, or a ball that merely follows would claim the
// lead elsewhere.
BallState NetworkBall::TellBall() {
    const std::uint32_t now = Rooms::Client().Clock();
    return {object.Position(), object.Get<RigidBody>()->Velocity(), myLastHitBallTime, now};
}

void NetworkBall::HearBall(const BallState& news) {
    state = news;
    heard = Time::Now();
    object.SetWorldPose(Pose(news.position));
    WarnOfDelay();
    const std::uint32_t hit = std::min(news.hit, Rooms::Client().Clock()); // a later one would bar all that follow
    // Old news and the same hit told again leave the leader as he is. After a hit at 5000, one at
    // 4800 changes nothing and one at 5200 leads.
    if (hit <= lastHitBallTime) return;
    lastBallHitted = this;
    lastHitBallTime = hit;
}

/// The master's ball shows how long news take.
void NetworkBall::WarnOfDelay() const {
    constexpr std::int32_t late = 1200; // milliseconds, also between two warnings
    static std::uint32_t warned = 0;    // when it was told last
    const std::uint32_t now = Rooms::Client().Clock();
    const bool isMasters = object.Get<NetworkView>()->Owner() == Rooms::Client().Master();
    // As a signed number, news told slightly ahead of this clock is a little below 0 and not
    // hugely late. News 1500 ms old warns, 800 ms old doesn't.
    if (!isMasters || std::int32_t(now - state.told) < late || now - warned < late) return;
    warned = now;
    Dialogs::ShowHighDelay();
}

// ---- Who leads ----

void NetworkBall::Reset() {
    ClearHits();
    lastHitBallTime = myLastHitBallTime = 0;
}

void NetworkBall::Lead() {
    const std::uint32_t now = Rooms::Client().Clock(); // 0 for who plays alone
    // Without the exception for 0, a lone player's ball could never lead, as 0 isn't later than 0.
    if (now != 0 && now <= lastHitBallTime) return;
    lastBallHitted = this;
    lastHitBallTime = myLastHitBallTime = now;
}

void NetworkBall::Sound(float volume) {
    // A replay hears of a hit from its log, and mostly from the contact, too.
    const bool isKnown = GameSession::instance && GameSession::instance->IsReplay && Time::Now() < sounded + 0.1;
    AudioSource* const sound = object.Get<AudioSource>();
    if (!sound || isKnown) return;
    sounded = Time::Now();
    sound->volume = volume;
    sound->Play();
}

void NetworkBall::OnContactEnter(const Contact& contact) {
    if (!IsMine()) return;
    const float speed = contact.relativeVelocity.Length();
    // The normal lies more than 60 degrees off the vertical, so a bounce on level ground doesn't
    // count.
    const bool isFromSide = std::abs(contact.points[0].normal.y) < 0.5f;
    const NetworkRigidbody* const car = contact.otherObject.Get<NetworkRigidbody>();
    if (speed > 1) {
        // At 9 m/s a car makes it 1.5, anything else 0.45.
        const float volume = car ? std::min(speed / 6, 2.0f) : std::clamp(speed / 20, 0.1f, 0.5f);
        Sound(volume);
        // The place is that from the start of the physics step, before the contact could turn the
        // ball aside.
        if (GameSession::instance) GameSession::instance->recordBallHit(before, volume);
    }
    constexpr float hard = 8; // m/s
    if (car) BeHit(*car, contact.relativeVelocity, isFromSide);
    else if (isFromSide && speed > hard) Object::Spawn("effects/BallHit", Pose(contact.points[0].position));
}

void NetworkBall::BeHit(const NetworkRigidbody& car, const Vector3& push, bool isFromSide) {
    constexpr float kick = 0.5f, lift = 0.1f;    // shares of the car's speed
    constexpr float windFrom = 18, fastest = 60; // m/s
    const float speed = push.Length();
    hasWind |= speed > windFrom;
    // His own machine pushes his ball. Here the ball is only braked for a second, lest it roll off
    // before his news comes.
    if (!car.IsMine) {
        damped = 1;
        return;
    }
    // A car that stands gives 0 and so takes no lead.
    if (Dot(car.rigidbody()->Velocity(), push) <= 0) return; // the ball has hit him
    Lead();
    // A push of 20 m/s adds 10 m/s along its way and 2 upwards.
    if (isFromSide && speed < fastest) object.Get<RigidBody>()->AddVelocity(push * kick + Vector3::Up * (speed * lift));
}

void NetworkBall::OnPhysicsStep() {
    if (!IsMine()) return;
    before = object.Position();
    constexpr float longestSilence = 1; // second, then the master's ball leads
    const NetworkBall* const leader = lastBallHitted.Get();
    // Silence is judged only for another's ball, as heard is set only by news.
    const bool isLost = !leader || (leader != this && Time::Now() > leader->heard + longestSilence);
    if (isLost && Rooms::Client().IsMaster()) Lead();
    ShowWind();
    damped -= Time::PhysicsStep;
    object.Get<RigidBody>()->drag = damped > 0 ? 10 : 0.1f;
    // This comes last because Follow sets a drag of its own over the one above.
    if (leader && leader != this && !isLost) Follow(*leader);
}

/// Behind a ball that a car has hit hard, until it is slow again.
void NetworkBall::ShowWind() {
    // Wind starts above 18 m/s in BeHit and ends at 12, so it doesn't flicker around one speed.
    constexpr float until = 12; // m/s
    hasWind &= object.Get<RigidBody>()->Velocity().Length() > until;
    if (Object* const wind = object.FindChild("Wind")) wind->SetActive(hasWind);
}

void NetworkBall::Follow(const NetworkBall& leader) {
    constexpr float pull = 5, far = 15; // shares of the way a second; metres
    RigidBody& body = *object.Get<RigidBody>();
    const std::int32_t late = static_cast<std::int32_t>(Rooms::Client().Clock() - leader.state.told);
    const Vector3 place = object.Position();
    const float seconds = std::clamp(static_cast<float>(late) / 1000, 0.0f, 5.0f); // on the way; nothing takes longer
    // The aim is where the leader should be by now, not where it was when it told.
    const Vector3 missing = leader.state.PositionAfter(seconds) - place;
    static const LayerMask walls = MaskOf("wall", "ground", "Buildings");
    // It jumps only if it is more than 15 m off with nothing solid between. Otherwise the speed
    // below brings it nearer.
    if (missing.Length() > far && !Physics::Raycast(place, missing, missing.Length(), {.layers = walls}))
        object.SetWorldPose(Pose(place + missing));
    body.drag = 0.5f;
    // A ball 2 m behind gets 10 m/s on top of the leader's speed, and less as it closes in.
    body.SetVelocity(leader.state.velocity + missing * pull);
}
