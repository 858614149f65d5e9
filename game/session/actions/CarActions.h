#pragma once

#include "game/session/actions/ActionFields.h"
#include "platform/base/Math.h"

class NetworkRigidbody;

/// Where a car was and what its driver did; ten of them a second are the drive.
class CarStateAction : public ActionOf<CarStateAction, 4> {
public:
    static constexpr std::string_view ClassName = "CarStateAction";

    std::int32_t CarId = 0; // NetworkRigidbody::sessionId
    Vector3 Position;
    Quaternion Rotation;
    float MotorInput = 0, SteerInput = 0, BrakeInput = 0, HandbrakeInput = 0; // as in CarControl

    CarStateAction() = default;
    explicit CarStateAction(const NetworkRigidbody& car); // as it is now

protected:
    // Packed: rotation and inputs come back only to within a hundredth.
    void WriteFields(BinaryWriter& writer) const override;
    void ReadFields(BinaryReader& reader, float version) override;
    std::string FieldsText() const override;
};
