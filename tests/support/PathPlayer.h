#pragma once

#include "game/cars/ai/ProRacingAI.h"
#include "tests/support/Beginner.h"

/// Drives a painted path: with the arrow keys, as somebody who does it for the first time and only steers along it,
/// seeing it as it was a while ago, or as an expert, who slides through its bends with a gentle hand on the stick.
class PathPlayer : public Component {
public:
    bool isExpert = false;
    float bendSpeed = 12, delay = 0.2f; // m/s; seconds until he reacts

    static constexpr int callOrder = -3; // before the Beginner, whose fingers he moves
    void OnFrame() override;

private:
    struct Sight {
        float ahead, slide; // degrees from the car's way to the path ahead; that the path asks for there
    };
    Sight Look(float speed) const;
    void Slide(CarControl& car);

    ProRacingAI expert;
    std::deque<Sight> seen; // the oldest first
    double nextChange = 0;
};
