#pragma once

#include "game/cars/physics/CarControl.h"

/// Times how long a car drives on two wheels. One wheelie may turn into another without touching down; each kind that
/// was in it then counts with the time until its end.
class WheelieTime : public Component {
public:
    float timeOffset = 0.5f; // seconds of each that don't count

    // Seconds so far, as far as they count. A front wheelie has its front wheels in the air.
    float currentFrontWheelieTime = 0, currentRearWheelieTime = 0, currentSideWheelieTime = 0;

    static void Describe(Description<WheelieTime>& wheelie);
    void OnStart() override;
    void OnFrame() override;

private:
    float* Current(); // of the kind that the car does now; null: none
    void TouchDown();
    void BeginAnew();

    Ref<CarControl> car;
    float elapsed = 0;
};
