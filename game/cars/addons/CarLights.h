#pragma once

#include "game/cars/physics/CarControl.h"

class Animation;

/// Switches a car's lamps. The driver has a switch for the head and rear lamps and one for the hazard lights; the
/// others show by themselves that the car brakes or goes back. Where there is an Animation "Startuplights", its clips
/// "lightsUp" and "lightsDown" open the covers of the head lamps and close them.
class Lights : public Component {
public:
    void Reset(); // on in the dark, off in daylight, as at the start

    static void Describe(Description<Lights>&) {}
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<CarControl> car;
    std::vector<Ref<Object>> lamps;
    Ref<Animation> covers;
    bool areOpen = false;
};
