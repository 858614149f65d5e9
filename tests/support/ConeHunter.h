#pragma once

#include "tests/support/Beginner.h"

/// Somebody who plays a trial for the first time: steers to where he saw the cone a fifth of a second ago, brakes late,
/// backs out where he got stuck, and comes from elsewhere when he has circled a cone for too long.
class ConeHunter : public Component {
public:
    static constexpr int callOrder = -3; // before the Beginner, whose fingers he moves
    void OnFrame() override;

private:
    Beginner::Keys Decide(float angle, float distance, float speed);

    std::deque<std::pair<float, float>> seen; // degrees to the cone and its distance, the oldest first
    Vector3 cone;
    double nextChange = 0;
    float patience = 0;                 // until when he tries the direct way
    float stuckFor = 0, backsUntil = 0; // seconds
};
