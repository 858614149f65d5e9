#include "game/session/actions/CarActions.h"

#include "game/cars/CarStream.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/addons/CarDamage.h"
#include "game/cars/addons/CarVisuals.h"
#include "game/cars/ai/Opponents.h"
#include "game/core/DataCompressor.h"
#include "game/garage/looks/CarLooks.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/GameSession.h"
#include "game/world/effects/CarFire.h"
#include "game/world/football/FootballGame.h"
#include "platform/base/Words.h"
#include "platform/physics/RigidBody.h"
#include "platform/scene/Time.h"

#include <ranges>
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
    writer.Write<std::int32_t>(CarId);
    writer.Write(Position);
    writer.Write<std::int32_t>(Packing::Compress(Rotation));
    writer.Write<std::int32_t>(Packing::MakeInt(Packing::Compress(MotorInput), Packing::CompressS(SteerInput),
                                                Packing::Compress(BrakeInput), Packing::Compress(HandbrakeInput)));
}

void CarStateAction::ReadFields(BinaryReader& reader, float /*version*/) {
    using Packing = DataCompressor;
    CarId = reader.Read<std::int32_t>();
    Position = ReadVector3(reader);
    Rotation = Unpacked(reader.Read<std::int32_t>());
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
    copy->marked = 0;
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
    std::shared_ptr<BallStateAction> latestBall;
    // Older files don't tell hits: there the ball rolls freely from place to place, and is heard as cars touch it.
    const bool tellsHits = GetFirstAction<BallHitAction>(log) != nullptr;
    for (const auto& action : log) {
        if (auto state = std::dynamic_pointer_cast<CarStateAction>(action)) link(latest[state->CarId], state);
        if (auto tyres = std::dynamic_pointer_cast<TyreHealthAction>(action)) link(latestTyres, tyres);
        if (auto ball = std::dynamic_pointer_cast<BallStateAction>(action); ball && tellsHits) {
            if (latestBall) latestBall->LeadTo(*ball);
            latestBall = std::move(ball);
        }
    }
    for (const auto& action : log)
        if (auto* const state = dynamic_cast<CarStateAction*>(action.get())) state->FitToNeighbours();
}

NetworkRigidbody* CarOf(const GameSession& session, int id) {
    const auto found =
        std::ranges::find_if(session.cars, [id](const auto& one) { return one && one->sessionId == id; });
    return found == session.cars.end() ? nullptr : found->Get();
}

std::optional<LoggedCar> LoggedCarAt(const GameSession& session, int carId, float time) {
    const CarStateAction* latest = nullptr;
    for (const auto& action : session.actions | std::views::reverse) {
        const auto* const state = dynamic_cast<const CarStateAction*>(action.get());
        if (!state || state->CarId != carId || state->TimeStart > time) continue;
        if (latest) {
            const float seconds = std::max(latest->TimeStart - state->TimeStart, Time::PhysicsStep);
            const Quaternion rotation = Unpacked(DataCompressor::Compress(latest->Rotation)); // the same in the replay
            return LoggedCar{{latest->Position, rotation.Normalized()},
                             Distance(latest->Position, state->Position) / seconds};
        }
        latest = state;
    }
    return std::nullopt;
}

std::vector<const CarStateAction*> CarsSince(float moment) {
    const GameSession& session = *GameSession::instance;
    std::vector<const CarStateAction*> cars;
    for (const auto& action : session.actions) {
        if (action->TimeStart <= moment || action->TimeStart > session.CurrentTime) continue;
        if (const auto* const car = dynamic_cast<const CarStateAction*>(action.get())) cars.push_back(car);
    }
    return cars;
}

const CarStateAction* FirstOver(const Vector3& spot, const std::vector<const CarStateAction*>& cars) {
    constexpr float halfLength = 2.7f, halfWidth = 1.1f; // metres, of a car
    const auto isOver = [&](const CarStateAction* car) {
        const Vector3 way = spot - car->Position;
        return way.Length() < halfLength && std::abs((car->Rotation.Inverse() * way).x) < halfWidth;
    };
    const auto found = std::ranges::find_if(cars, isOver);
    return found == cars.end() ? nullptr : *found;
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

/// Radians per second about each axis, for the way from one rotation to another.
static Vector3 Spin(const Quaternion& from, const Quaternion& to, float seconds) {
    const Quaternion turn = to * from.Inverse();
    return Vector3(turn.x, turn.y, turn.z) * ((turn.w < 0 ? -2 : 2) / seconds); // small turns
}

float CarStateAction::SpeedTo(const CarStateAction& next) const {
    return Distance(Position, next.Position) / std::max(next.TimeStart - TimeStart, Time::PhysicsStep);
}

/// Not when the car was put somewhere else meanwhile, or back on its wheels. Then it is fast for this moment only.
bool CarStateAction::LeadsTo(const CarStateAction& next) const {
    constexpr float push = 15, quickest = 8; // m/s, radians per second
    const auto before = Prev.lock(), after = next.Next.lock();
    const float usual = std::max(before ? before->SpeedTo(*this) : 0, after ? next.SpeedTo(*after) : 0);
    return SpeedTo(next) <= usual * 1.5f + push &&
           Spin(Rotation.Normalized(), next.Rotation.Normalized(), next.TimeStart - TimeStart).Length() <= quickest;
}

std::shared_ptr<const CarStateAction> CarStateAction::Before() const {
    std::shared_ptr<const CarStateAction> before = Prev.lock();
    return before && before->LeadsTo(*this) ? before : nullptr;
}

static Quaternion operator+(const Quaternion& a, const Quaternion& b) {
    const float side = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w < 0 ? -1.0f : 1.0f; // both mean the same
    return {a.x + b.x * side, a.y + b.y * side, a.z + b.z * side, a.w + b.w * side};
}

/// Files hold rotations so roughly that a car would tremble.
void CarStateAction::FitToNeighbours() {
    const std::shared_ptr<const CarStateAction> before = Before();
    std::shared_ptr<const CarStateAction> after = Next.lock();
    if (after && !LeadsTo(*after)) after = nullptr;
    smoothed = Rotation.Normalized();
    if (before && after) smoothed = (Rotation + Rotation + before->Rotation + after->Rotation).Normalized();
    const CarStateAction &from = before ? *before : *this, &to = after ? *after : *this;
    const float seconds = to.TimeStart - from.TimeStart;
    velocity = seconds > 0 ? (to.Position - from.Position) / seconds : Vector3();
}

void CarStateAction::Start(GameSession& session, bool forward) {
    if (!FindCar(session)) return Debug::LogError("not able to find car ", CarId);
    const std::shared_ptr<const CarStateAction> before = Prev.lock();
    if (!forward && !before) { // it waits for the start
        car->Teleport(Position, smoothed);
        return car->Reset(false);
    }
    if (forward && before && !before->LeadsTo(*this)) car->Teleport(Position, smoothed);
    else if (Next.expired()) Show({{Position, smoothed}, {}, {}}); // the drive is over
}

void CarStateAction::Show(const Motion& motion) const {
    car->object.SetWorldPose(motion.place);
    car->rigidbody()->SetVelocity(motion.velocity);
    car->rigidbody()->SetAngularVelocity(motion.spin);
    // A frame isn't as long as a physics step, by which wheels would else tell how fast they roll.
    for (const Ref<CarWheel>& wheel : car->object.Get<CarControl>()->Wheels())
        if (WheelCollider* const collider = wheel ? wheel->getWheelCollider() : nullptr) collider->RollOn();
}

// It follows the curve that leads through all places with the speed that the car had there.
CarStateAction::Motion CarStateAction::MotionAt(const CarStateAction& next, float t) const {
    const float seconds = next.TimeStart - TimeStart, left = 1 - t;
    if (!LeadsTo(next)) return {{Position + velocity * (t * seconds), smoothed}, velocity, {}}; // it went on until then
    const Vector3 way = next.Position - Position, start = velocity * seconds, end = next.velocity * seconds;
    const Vector3 place = Position + way * (t * t * (3 - 2 * t)) + (start * left - end * t) * (t * left);
    const Vector3 change = way * (6 * t * left) + start * (left * (1 - 3 * t)) + end * (t * (3 * t - 2));
    return {{place, Slerp(smoothed, next.smoothed, t)}, change / seconds, Spin(smoothed, next.smoothed, seconds)};
}

/// Once on each stretch, however often a replay shows it.
void CarStateAction::LeaveMarks(const CarStateAction& next, float until) {
    CarControl& control = *car->object.Get<CarControl>();
    CarVisuals* const visuals = car->object.Get<CarVisuals>();
    if (visuals && !LeadsTo(next)) return visuals->EndMarks();
    const std::optional<float> now = Time::shown;
    while (visuals && marked < until) {
        marked = std::min(marked + 0.5f, until);
        SetInputs(control, *this, next, marked);
        Time::shown = Lerp(TimeStart, next.TimeStart, marked);
        const Motion motion = MotionAt(next, marked);
        visuals->LeaveMarks(motion.place, motion.velocity, motion.spin);
    }
    Time::shown = now;
}

void CarStateAction::End(GameSession& session, bool forward) {
    const std::shared_ptr<CarStateAction> next = Next.lock();
    if (!next || !FindCar(session)) return;
    if (forward) LeaveMarks(*next, 1);
    else if (!LeadsTo(*next)) car->Teleport(Position, smoothed);
}

// The wheels turn and slide by the speed of the body.
void CarStateAction::Update01(GameSession& session, bool /*forward*/, float t) {
    const std::shared_ptr<CarStateAction> next = Next.lock();
    if (!next || !FindCar(session)) return;
    LeaveMarks(*next, t);
    SetInputs(*car->object.Get<CarControl>(), *this, *next, t);
    const Motion motion = MotionAt(*next, t);
    const float direction = session.speed < 0 ? -1 : 1;
    Show({motion.place, motion.velocity * direction, motion.spin * direction});
}

// ---- What drivers switch ----

void CarSwitchesAction::Start(GameSession& session, bool forward) {
    CarControl* const car = PartOf<CarControl>(session, CarId);
    if (!car) return;
    if (forward) {
        oldSwitches = SwitchesOf(*car);
        oldGear = car->gearInput;
    }
    SetSwitches(*car, forward ? Switches : oldSwitches);
    car->gearInput = forward ? Gear : oldGear;
}

// ---- Dents ----

void DentAction::Start(GameSession& session, bool forward) {
    CarDamage* const damage = PartOf<CarDamage>(session, CarId);
    if (!damage) return;
    if (!forward) return damage->SetDents(oldDents);
    oldDents = damage->Dents();
    if (Push != Vector3()) damage->Dent(Point, Push);
    else if (session.isJumping) damage->SetDents({});
    else damage->DoBounce();

    const Vector3 hit = damage->HitOf(Push);
    if (hit != Vector3() && !session.isJumping) damage->object.Get<CarVisuals>()->Hit(Point, hit); // it is heard
}

void FireAction::Start(GameSession& session, bool forward) {
    FlameCreator* const fire = PartOf<FlameCreator>(session, CarId);
    if (fire && !forward) fire->Extinguish();
    else if (fire && !session.isJumping) fire->Ignite();
}

void FireAction::End(GameSession& session, bool forward) {
    FlameCreator* const fire = forward ? PartOf<FlameCreator>(session, CarId) : nullptr;
    if (fire) fire->Extinguish();
}

void FireAction::Update01(GameSession& session, bool /*forward*/, float t) {
    if (FlameCreator* const fire = PartOf<FlameCreator>(session, CarId)) fire->left = (TimeEnd - TimeStart) * (1 - t);
}

// ---- Looks ----

void CarLooksAction::Start(GameSession& session, bool forward) {
    NetworkRigidbody* const car = forward ? CarOf(session, CarId) : nullptr;
    const auto looks = car ? FromJson<CarLooks>(Looks) : std::nullopt;
    if (!looks) return;
    car->Dress(*looks);
    if (car->IsPlayer && !looks->driver.empty()) session.playerName = looks->driver; // not who watches it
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
    car = CarOf(session, CarId);
    if (!car && (IsAI || session.IsReplay)) MakeCar(session);
    else if (session.IsReplay) Dress();
    if (session.IsReplay && car && car->IsPlayer)
        session.playerName = PlayerName; // from whose seat a spectator sees it
}

/// An opponent, or in a replay somebody who drove among others.
void CreateCarAction::MakeCar(GameSession& session) {
    const Pose place(Pos, Quaternion::Look(Forward));
    car = NetworkRigidbody::Make(IsAI ? "AICars/" + CarTemplate : CarTemplate, place);
    if (!car) return Debug::LogError("car model is not found ", CarTemplate);
    car->IsAI = IsAI;
    car->IsMine = true;
    car->sessionId = CarId;
    if (const FollowCone* const opponent = car->object.Get<FollowCone>()) car->Dress(opponent->looks);
    else {
        car->object.name = PlayerName;
        Dress();
    }
    session.cars.push_back(car);
}

void CreateCarAction::KeepLooks(const CarLooks& looks) {
    if (!looks.paint.empty()) TextureInfo = looks.paint + "=0;";
    NP_Area = looks.plateCity;
    NP_Code = looks.plateCode;
    NP_Number = looks.plateText;
    BodyTexture = looks.suit;
    HelmetTexture = looks.helmet;
    Countery = looks.country;
}

/// Our cars wear one paint everywhere. The first replays hold nothing but its name.
static std::string PaintIn(const std::string& info) {
    for (const std::string_view entry : SplitText(info, ";"))
        if (entry.ends_with("=0")) return std::string(entry.substr(0, entry.size() - 2));
    return info;
}

void CreateCarAction::Dress() const {
    car->Dress({.paint = PaintIn(TextureInfo),
                .plateCity = NP_Area,
                .plateCode = NP_Code,
                .plateText = NP_Number,
                .suit = BodyTexture,
                .helmet = HelmetTexture,
                .country = FlagTexture.empty() ? Countery : FlagTexture});
}

void DestroyCarAction::Start(GameSession& session, bool forward) {
    NetworkRigidbody* const car = CarOf(session, CarId);
    if (!car) return Debug::LogError("unable to find car ", CarId);
    if (!session.IsReplay) car->object.DestroyNow(); // a game may begin anew in this very frame, without it
    else if (!session.isGameOver) car->object.SetActive(!forward); // who goes later has seen the end
}

// ---- The ball ----

BallStateAction::BallStateAction(const Object& ball)
    : Position(ball.Position()), Rotation(DataCompressor::Compress(ball.Rotation())) {
    const Object* const wind = ball.FindChild("Wind");
    WindActive = wind && wind->IsActive();
}

void BallStateAction::Start(GameSession& session, bool forward) {
    if (forward) isNew = !NetworkBall::MyBall;
    else if (isNew && NetworkBall::MyBall) return NetworkBall::MyBall->object.Destroy();
    FootballGameController::ShowBallAt(Place(), session.recordInterval, forward);
}

Pose BallStateAction::Place() const { return {Position, DataCompressor::DecompressQuaternion(Rotation).Normalized()}; }

/// Unless it was put there, as after a goal.
void BallStateAction::LeadTo(const BallStateAction& later) {
    constexpr float farthest = 10; // metres that it can roll meanwhile
    if (later.TimeStart > TimeEnd || Distance(Position, later.Position) > farthest) return;
    TimeEnd = later.TimeStart;
    next = later.Place();
}

void BallStateAction::Update01(GameSession& session, bool /*forward*/, float t) {
    if (!next || !NetworkBall::MyBall) return;
    Object& ball = NetworkBall::MyBall->object;
    const Pose place = Place();
    const float seconds = std::copysign(std::max(TimeEnd - TimeStart, Time::PhysicsStep), session.speed);
    ball.SetWorldPose({Lerp(place.position, next->position, t), Slerp(place.rotation, next->rotation, t)});
    ball.Get<RigidBody>()->SetVelocity((next->position - place.position) / seconds);
}

void BallHitAction::Start(GameSession& session, bool forward) {
    if (forward && !session.isJumping && NetworkBall::MyBall) NetworkBall::MyBall->Sound(Volume);
}

void GoalCountAction::Start(GameSession& /*session*/, bool forward) {
    if (!FootballGameController::Instance) return;
    auto& goals = FootballGameController::Instance->shownGoals;
    if (forward) oldGoals = std::exchange(goals, {{FootballTeam::Red, Red}, {FootballTeam::Blue, Blue}});
    else goals = oldGoals;
}
