#include "game/session/actions/CarActions.h"

#include "game/core/DataCompressor.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "platform/physics/RigidBody.h"
#include "platform/scene/Time.h"

#include <unordered_map>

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

std::shared_ptr<GameAction> CarStateAction::Clone() const {
    auto copy = std::make_shared<CarStateAction>(*this);
    copy->Next.reset();
    copy->Prev.reset();
    return copy;
}

// ---- In a replay ----

void CarStateAction::Link(const ActionLog& log) {
    std::unordered_map<std::int32_t, std::shared_ptr<CarStateAction>> latest; // by car
    for (const auto& action : log) {
        auto state = std::dynamic_pointer_cast<CarStateAction>(action);
        if (!state) continue;
        std::shared_ptr<CarStateAction>& before = latest[state->CarId];
        if (before) {
            before->Next = state;
            before->TimeEnd = state->TimeStart;
            state->Prev = before;
        }
        before = std::move(state);
    }
}

NetworkRigidbody* CarStateAction::FindCar(const GameSession& session) {
    if (car) return car.Get();
    for (const Ref<NetworkRigidbody>& one : session.cars)
        if (one && one->sessionId == CarId) car = one;
    return car.Get();
}

static void SetInputs(CarControl& control, const CarStateAction& from, const CarStateAction& to, float t) {
    control.motorInput = Lerp(from.MotorInput, to.MotorInput, t);
    control.steerInput = Lerp(from.SteerInput, to.SteerInput, t);
    control.brakeInput = Lerp(from.BrakeInput, to.BrakeInput, t);
    control.handbrakeInput = Lerp(from.HandbrakeInput, to.HandbrakeInput, t);
}

void CarStateAction::Start(GameSession& session, bool forward) {
    if (!FindCar(session)) return Debug::LogError("not able to find car ", CarId);
    if (!forward && Prev.expired()) return car->Reset(false);
    if (Next.expired()) return car->Teleport(Position, Rotation); // the drive is over
    car->object.SetWorldPose({Position, Rotation});
    SetInputs(*car->object.Get<CarControl>(), *this, *this, 0);
}

void CarStateAction::Update01(GameSession& session, bool /*forward*/, float t) {
    const std::shared_ptr<CarStateAction> next = Next.lock();
    if (!next || !FindCar(session)) return;
    const Vector3 target = Lerp(Position, next->Position, t);
    // The wheels turn and skid by the body's speed.
    car->rigidbody()->SetVelocity((target - car->object.Position()) / std::max(Time::Delta(), 0.001f));
    car->object.SetWorldPose({target, Slerp(Rotation, next->Rotation, t)});
    SetInputs(*car->object.Get<CarControl>(), *this, *next, t);
}
