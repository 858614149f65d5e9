#pragma once

#include "tests/support/Beginner.h"

/// Drives a painted path with the arrow keys: as somebody who does it for the first time and only steers along it, or as one
/// who slides through its bends. Both see it as it was a while ago.
class PathPlayer : public Component {
public:
    bool isPractised = false;
    float bendSpeed = 12, delay = 0.2f; // m/s; seconds until he reacts

    static constexpr int callOrder = -3; // before the Beginner, whose fingers he moves
    void OnFrame() override;

private:
    struct Sight {
        float ahead, slide; // degrees from the car's way to the path ahead; that the path asks for there
    };
    Sight Look(float speed) const;

    std::deque<Sight> seen; // the oldest first
    double nextChange = 0;
};
