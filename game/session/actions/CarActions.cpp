#include "game/session/actions/CarActions.h"

#include "game/core/DataCompressor.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "platform/physics/RigidBody.h"

CarStateAction::CarStateAction(const NetworkRigidbody& car) : CarId(car.sessionId) {
    const Pose pose = car.rigidbody()->SteppedPose();
    Position = pose.position;
    Rotation = pose.rotation;
    const CarControl& control = *car.object.Get<CarControl>();
    MotorInput = control.motorInput;
    SteerInput = control.steerInput;
    BrakeInput = control.brakeInput;
    HandbrakeInput = control.handbrakeInput;
}

void CarStateAction::WriteFields(BinaryWriter& writer) const {
    using Packing = DataCompressor;
    const auto share = [](float input) { return Packing::Compress(std::clamp(input, 0.0f, 1.0f)); };
    writer.Write<std::int32_t>(CarId);
    writer.Write(Position);
    writer.Write<std::int32_t>(Packing::Compress(Rotation));
    writer.Write<std::int32_t>(Packing::MakeInt(share(MotorInput),
                                                Packing::CompressS(std::clamp(SteerInput, -1.0f, 1.0f)),
                                                share(BrakeInput), share(HandbrakeInput)));
}

void CarStateAction::ReadFields(BinaryReader& reader, float /*version*/) {
    using Packing = DataCompressor;
    CarId = reader.Read<std::int32_t>();
    Position = reader.ReadVector3();
    Rotation = Packing::DecompressQuaternion(reader.Read<std::int32_t>()).Normalized();
    std::uint8_t motor, steer, brake, handbrake;
    Packing::DecodeFromInt(reader.Read<std::int32_t>(), motor, steer, brake, handbrake);
    MotorInput = Packing::DecompressFloat(motor);
    SteerInput = Packing::DecompressSFloat(steer);
    BrakeInput = Packing::DecompressFloat(brake);
    HandbrakeInput = Packing::DecompressFloat(handbrake);
}

std::string CarStateAction::FieldsText() const { return Text("    CarId : ", CarId, " ,\n"); }
