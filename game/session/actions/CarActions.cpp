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

void LinkStates(const ActionLog& log) {
    const auto link = []<class State>(std::shared_ptr<State>& before, std::shared_ptr<State> state) {
        if (before) {
            before->Next = state;
            before->TimeEnd = state->TimeStart;
            state->Prev = before;
        }
        before = std::move(state);
    };
    std::unordered_map<std::int32_t, std::shared_ptr<CarStateAction>> latest; // by car
    std::shared_ptr<TyreHealthAction> latestTyres;
    for (const auto& action : log) {
        if (auto state = std::dynamic_pointer_cast<CarStateAction>(action)) link(latest[state->CarId], state);
        if (auto tyres = std::dynamic_pointer_cast<TyreHealthAction>(action)) link(latestTyres, tyres);
    }
}

NetworkRigidbody* CarOf(const GameSession& session, int id) {
    const auto found =
        std::ranges::find_if(session.cars, [id](const auto& one) { return one && one->sessionId == id; });
    return found == session.cars.end() ? nullptr : found->Get();
}

NetworkRigidbody* CarStateAction::FindCar(const GameSession& session) {
    if (!car) car = CarOf(session, CarId);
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

// ---- Tyres ----

static constexpr std::pair<float TyreHealthAction::*, Ref<CarWheel> CarControl::*> Tyres[] = {
    {&TyreHealthAction::wfl_health, &CarControl::WheelFL},
    {&TyreHealthAction::wfr_health, &CarControl::WheelFR},
    {&TyreHealthAction::wrl_health, &CarControl::WheelRL},
    {&TyreHealthAction::wrr_health, &CarControl::WheelRR},
};

TyreHealthAction::TyreHealthAction(const CarControl& car) {
    for (const auto& [health, wheel] : Tyres) this->*health = (car.*wheel)->health;
}

std::shared_ptr<GameAction> TyreHealthAction::Clone() const {
    auto copy = std::make_shared<TyreHealthAction>(*this);
    copy->Next.reset();
    copy->Prev.reset();
    return copy;
}

void TyreHealthAction::Start(GameSession& session, bool forward) {
    if (!session.carControl) return Debug::LogError("not uble to find main car ");
    if (forward || !Prev.expired()) Update01(session, forward, 0);
}

void TyreHealthAction::Update01(GameSession& session, bool /*forward*/, float t) {
    const std::shared_ptr<TyreHealthAction> next = Next.lock();
    if (!next || !session.carControl) return;
    for (const auto& [health, wheel] : Tyres)
        ((*session.carControl).*wheel)->health = Lerp(this->*health, (*next).*health, t);
}

// ---- Cars that come and go ----

void CreateCarAction::Start(GameSession& session, bool forward) {
    if (car) {
        car->object.SetActive(forward);
        if (!forward) return;
        car->Teleport(Pos, Quaternion::Look(Forward));
        return car->Reset(true);
    }
    const auto known = std::ranges::find(NetworkRigidbody::all, CarId, &NetworkRigidbody::sessionId);
    car = known == NetworkRigidbody::all.end() ? CarOf(session, CarId) : *known;
    if (!car && IsAI) MakeOpponent(session);
}

void CreateCarAction::MakeOpponent(GameSession& session) {
    Object* const made = Object::Spawn("AICars/" + CarTemplate, Pose(Pos, Quaternion::Look(Forward)));
    if (!made) return Debug::LogError("car model is not found ", CarTemplate);
    car = made->Get<NetworkRigidbody>();
    if (!car) return;
    car->IsAI = car->IsMine = true;
    car->sessionId = CarId;
    session.cars.push_back(car);
}

void DestroyCarAction::Start(GameSession& session, bool forward) {
    NetworkRigidbody* const car = CarOf(session, CarId);
    if (!car) return Debug::LogError("unable to find car ", CarId);
    if (session.IsReplay) car->object.SetActive(!forward);
    else car->object.Destroy();
}
