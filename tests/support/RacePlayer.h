#pragma once

#include "game/cars/ai/RacingLine.h"
#include "tests/support/Beginner.h"

/// Drives a race with the arrow keys: as somebody who does it for the first time, who sees bends late and steers too
/// much, or as one who knows the course. Both see it as it was a fifth of a second ago.
class RacePlayer : public Component {
public:
    bool isPractised = false;

    static constexpr int callOrder = -3; // before the Beginner, whose fingers he moves
    void OnStart() override;
    void OnFrame() override;

private:
    struct Sight {
        float near, far, speed; // degrees to the road a second ahead, and two seconds ahead; m/s that the bend allows
    };
    Sight Look(float speed) const;
    Beginner::Keys Newcomer(const Sight& sight, float speed) const;
    Beginner::Keys Practised(const Sight& sight, float speed) const;

    Ref<RacingLine> line;
    std::deque<Sight> seen; // the oldest first
    double nextChange = 0;
    float stuckFor = 0, backsUntil = 0; // seconds
};
