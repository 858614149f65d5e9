#pragma once

#include "game/session/actions/ActionFields.h"
#include "platform/base/Math.h"
#include "platform/base/Ref.h"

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

    /// Joins the states of each car to one drive without gaps. A replay does it before it plays.
    static void Link(const ActionLog& log);

    void Start(GameSession& session, bool forward) override;
    void Update01(GameSession& session, bool forward, float t) override;

protected:
    std::shared_ptr<GameAction> Clone() const override; // without the links

    // Packed: rotation and inputs come back only to within a hundredth.
    void WriteFields(BinaryWriter& writer) const override;
    void ReadFields(BinaryReader& reader, float version) override;
    std::string FieldsText() const override;

private:
    NetworkRigidbody* FindCar(const GameSession& session);

    std::weak_ptr<CarStateAction> Next, Prev; // of the same car
    Ref<NetworkRigidbody> car;                // once it was found
};
