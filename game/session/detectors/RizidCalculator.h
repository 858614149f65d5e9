#pragma once

#include "game/cars/addons/CarVisuals.h"

/// Times a car's drifts: it is fast, its tyres slide, and it doesn't go where it points.
class RizidCalculator : public Component {
public:
    float skidTime = 0;     // seconds of the drift so far; 0: none
    float maxPauseTime = 2; // a drift that is taken up again within so many seconds goes on

    bool skiding = false; // a tyre slides
    bool stright = false; // the car goes where it points

    float SinceSlide() const { return maxPauseTime - pauseTime; } // seconds for which the drift has paused

    static void Describe(Description<RizidCalculator>& drift);
    void OnStart() override;
    void OnFrame() override;

private:
    void BeginAnew();

    Ref<CarVisuals> visual;
    Ref<CarControl> car;
    float pauseTime = 0; // left until the drift is over
};
