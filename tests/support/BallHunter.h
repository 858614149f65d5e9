#pragma once

#include "game/world/football/FootballGame.h"
#include "tests/support/Beginner.h"

/// Somebody who plays football for the first time: wherever the ball is, he drives at it, from behind if he can, and backs
/// out where he got stuck.
class BallHunter : public Component {
public:
    static constexpr int callOrder = -3; // before the Beginner, whose fingers he moves

    FootballTeam team = FootballTeam::Red;

    void OnFrame() override;

private:
    Vector3 Aim(const Vector3& ball) const;
    Beginner::Keys Decide(const Vector3& way);

    double nextChange = 0, backsUntil = 0;
    float stuckFor = 0; // seconds
};
