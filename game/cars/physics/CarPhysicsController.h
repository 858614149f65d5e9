#pragma once

#include "game/cars/physics/CarControl.h"

struct RoomPlayer;

/// Lends a car other tyres for a while: in slow motion, on two wheels, and when it burns nitrous oxide.
class CarPhysicsController : public Component {
public:
    enum class CarPhysicsState { Normal, SlowMotion, SideWheel, Noose }; // Noose: nitrous oxide

    struct physicsValue {
        std::string valueName; // one of the car's tuning, as in "ForwardWheelFriction.grip"
        float slowMotionValue = 0, sideWheelValue = 0, nooseValue = 0;

        static void Describe(Description<physicsValue>& value);
    };
    std::vector<physicsValue> physicsValues;

    CarPhysicsState carPhysicsState() const { return state; }

    /// Online every copy of the car follows its owner.
    void ChangeState(CarPhysicsState newState);
    void ChangeStateRPC(int newState);

    static void Describe(Description<CarPhysicsController>& controller);
    void OnStart() override;

private:
    void TellNewcomer(RoomPlayer& player);
    void BurnNitrous(bool burns);
    void Lend(CarTuning& car);

    Ref<CarControl> carControl;
    CarPhysicsState state = CarPhysicsState::Normal;
};
