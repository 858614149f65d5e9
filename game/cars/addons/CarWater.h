#pragma once

#include "platform/render/Trail.h"

#include <array>

class CarDirt;
class CarVisuals;

/// Where a car drives through a puddle, its wheels throw up the water, which washes it, and leave wet tracks behind.
class CarWater : public Component {
public:
    static void Describe(Description<CarWater>&) {}
    void OnStart() override;
    void OnFrame() override;

private:
    struct Tyre {
        bool isInWater = false;
        float due = 0;    // splashes, less than one
        float wetFor = 0; // metres until it is dry
        Vector3 place;    // in the frame before
        Trail::End track;
    };
    bool GoesBack();
    void Splash(Tyre& tyre, const Vector3& outwards, const Vector3& velocity) const;
    void LeaveTrack(Tyre& tyre, float way, const Vector3& velocity) const;

    Ref<CarVisuals> visuals;
    Ref<CarDirt> dirt;
    std::array<Tyre, 4> tyres; // FL, FR, RL, RR
    double lastSound = -1;
    std::optional<float> latest; // moment of a replay
};
