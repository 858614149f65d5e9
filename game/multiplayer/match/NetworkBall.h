#pragma once

#include "platform/base/BinaryStream.h"
#include "platform/scene/Object.h"

class NetworkRigidbody;

/// What the owner of a ball tells the others several times a second.
struct BallState {
    Vector3 position, velocity;
    std::uint32_t hit = 0;  // when he hit it last, on the room's clock in milliseconds; 0: never
    std::uint32_t told = 0; // when all this was so

    Vector3 PositionAfter(float seconds) const; // where it has rolled by then

    void Write(BinaryWriter& stream) const;
    static std::optional<BallState> Read(BinaryReader& stream); // nothing when a number isn't one
};

/// The football. Each player has a ball of his own and sees no other, so that it answers to his car at once. It follows
/// the ball of whoever hit his last, and so all see the same game.
class NetworkBall : public Component {
public:
    static inline Ref<NetworkBall> MyBall;
    static inline Ref<NetworkBall> lastBallHitted; // which the others follow

    /// In another room. From match to match hits still count: who heard of an old one as of a new one would follow it.
    static void Reset();
    static void ClearHits() { lastBallHitted = nullptr; } // whoever comes first leads

    void ShowToOthers();
    void Sound(float volume); // of a hit

    BallState TellBall();
    void HearBall(const BallState& news);

    static void Describe(Description<NetworkBall>& ball);
    void OnPhysicsStep() override;
    void OnContactEnter(const Contact& contact) override;

private:
    bool IsMine() const { return this == MyBall.Get(); }
    void BeHit(const NetworkRigidbody& car, const Vector3& push, bool isFromSide);
    void Lead();
    void Follow(const NetworkBall& leader);
    void ShowWind();
    void WarnOfDelay() const;

    BallState state;     // of another player's ball
    double heard = -1e9; // game time at which it came
    bool hasWind = false;
    Vector3 before;        // the last physics step
    double sounded = -1e9; // game time
    float damped = 0;      // seconds for which it rolls hard, since somebody else's car touched it
    static inline std::uint32_t lastHitBallTime = 0, myLastHitBallTime = 0;
};
