#pragma once

#include "game/cars/physics/CarControl.h"

/// Holds some of a car's inputs at given values, whoever else drives it.
class HeldCarInputs : public Component {
public:
    /// By name: steer, throttle, brake, handbrake, gear. None gives it back to who drives. False for another name.
    bool Hold(std::string_view name, std::optional<float> value);

    static constexpr int callOrder = -1; // after everybody who drives, before CarControl
    static void Describe(Description<HeldCarInputs>&) {}
    void OnPhysicsStep() override { Write(); }
    void OnFrame() override { Write(); } // in which CarControl works out how far the wheels turn

private:
    void Write();

    std::array<std::optional<float>, 5> held;
};

/// The car that the player drives; the first one of the scene as long as he drives none. Null without any.
CarControl* PlayersCar();
