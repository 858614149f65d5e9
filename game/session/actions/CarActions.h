#pragma once

#include "game/cars/NetworkRigidbody.h"
#include "game/session/actions/ActionFields.h"
#include "game/session/actions/ActionLog.h"
#include "platform/base/Math.h"
#include "platform/base/Ref.h"

#include <deque>
#include <map>

struct CarLooks;
enum class FootballTeam;

/// The car with that number, or null.
NetworkRigidbody* CarOf(const GameSession& session, int id);

/// Its component of that kind, or null: `PartOf<CarControl>(session, CarId)`.
template <class Part>
Part* PartOf(const GameSession& session, int id) {
    const NetworkRigidbody* const car = CarOf(session, id);
    return car ? car->object.Get<Part>() : nullptr;
}

/// Where a car was at a moment, as the log tells: a replay that jumps there hasn't moved the car yet.
struct LoggedCar {
    Pose place;
    float speed = 0; // m/s
};
std::optional<LoggedCar> LoggedCarAt(const GameSession& session, int carId, float time);

/// A car other than the player's came into the level.
class CreateCarAction : public ActionOf<CreateCarAction, 6> {
public:
    static constexpr std::string_view ClassName = "CreateCarAction";

    std::string CarTemplate;
    std::int32_t PlayerId = 0, CarId = 0; // CarId: NetworkRigidbody::sessionId
    Vector3 Pos, Forward{0, 0, 1};
    bool IsAI = false;
    std::string PlayerName, Countery;
    std::string NP_Area, NP_Code, NP_Number;             // on its number plates
    std::string BodyTexture, HelmetTexture, FlagTexture; // the last one is a team's; empty: his country's
    std::string TextureInfo;                             // looks of the body's parts, as in "paint/stripes=0;"

    Ref<NetworkRigidbody> car; // once it is there

    void KeepLooks(const CarLooks& looks);
    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) {
        field(" : ", action.CarTemplate);
        field("", action.PlayerId);
        field(" CarId : ", action.CarId);
        field("", action.Pos);
        field("", action.Forward);
        field("", action.IsAI);
        field("", action.PlayerName);
        field("", action.Countery);
        field("", action.NP_Area);
        field("", action.NP_Code);
        field("", action.NP_Number);
        field("", action.BodyTexture);
        field("", action.HelmetTexture);
        field("", action.FlagTexture);
        field("", action.TextureInfo);
    }

private:
    void MakeCar(GameSession& session);
    void Dress() const; // in the looks that were kept
};

/// It left. A replay only hides it, so that it can come back.
class DestroyCarAction : public ActionOf<DestroyCarAction, 14> {
public:
    static constexpr std::string_view ClassName = "DestroyCarAction";

    std::int32_t CarId = 0;

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) { field("    CarId : ", action.CarId); }
};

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

    std::shared_ptr<const CarStateAction> Before() const; // in a replay; none where the car was put somewhere else

    void Start(GameSession& session, bool forward) override;
    void End(GameSession& session, bool forward) override;
    void Update01(GameSession& session, bool forward, float t) override;

protected:
    std::shared_ptr<GameAction> Clone() const override; // without the links

    // Packed: rotation and inputs come back only to within a hundredth.
    void WriteFields(BinaryWriter& writer) const override;
    void ReadFields(BinaryReader& reader, float version) override;
    std::string FieldsText() const override;

private:
    /// On the way to the next state.
    struct Motion {
        Pose place;
        Vector3 velocity, spin; // m/s, radians per second about each axis
    };

    NetworkRigidbody* FindCar(const GameSession& session);
    float SpeedTo(const CarStateAction& next) const; // m/s
    bool LeadsTo(const CarStateAction& next) const;
    void FitToNeighbours();
    Motion MotionAt(const CarStateAction& next, float t) const;
    void Show(const Motion& motion) const;
    void LeaveMarks(const CarStateAction& next, float until);

    friend void LinkStates(const ActionLog& log);

    std::weak_ptr<CarStateAction> Next, Prev; // of the same car
    Vector3 velocity;                         // m/s, as its neighbours tell
    Quaternion smoothed;                      // its rotation, likewise
    float marked = 0;                         // share of the way to the next on which the tyres have left their marks
    Ref<NetworkRigidbody> car;                // once it was found
};

/// The way of all cars since that moment, for a replay that jumps: it drives nobody against what stands there.
std::vector<const CarStateAction*> CarsSince(float moment);
const CarStateAction* FirstOver(const Vector3& spot, const std::vector<const CarStateAction*>& cars); // or null

/// What the driver of a car has switched on, whenever that changes. Files keep these behind all other actions.
class CarSwitchesAction : public ActionOf<CarSwitchesAction, 32> {
public:
    static constexpr std::string_view ClassName = "CarSwitchesAction";

    std::int32_t CarId = 0;    // NetworkRigidbody::sessionId
    std::int32_t Switches = 0; // as SwitchesOf() tells them
    std::int32_t Gear = 1;     // CarControl::gearInput

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) {
        field("    CarId : ", action.CarId);
        field(", Switches : ", action.Switches);
        field(", Gear : ", action.Gear);
    }

private:
    std::int32_t oldSwitches = 0, oldGear = 1; // until then
};

/// A car was dented, or sprang back into shape.
class DentAction : public ActionOf<DentAction, 34> {
public:
    static constexpr std::string_view ClassName = "DentAction";

    std::int32_t CarId = 0; // NetworkRigidbody::sessionId
    Vector3 Point, Push;    // as in CarDamage; without a push it is whole again

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) {
        field("    CarId : ", action.CarId);
        field("", action.Point);
        field("", action.Push);
    }

private:
    std::deque<std::pair<Vector3, Vector3>> oldDents; // until then
};

/// A car's tyres set the road on fire, for a while. Older files don't tell.
class FireAction : public ActionOf<FireAction, 38> {
public:
    static constexpr std::string_view ClassName = "FireAction";

    std::int32_t CarId = 0; // NetworkRigidbody::sessionId

    void Start(GameSession& session, bool forward) override;
    void End(GameSession& session, bool forward) override;
    void Update01(GameSession& session, bool forward, float t) override;

    static void Fields(auto& action, auto&& field) { field("    CarId : ", action.CarId); }
};

/// How the player's car looked, and who drove it.
class CarLooksAction : public ActionOf<CarLooksAction, 35> {
public:
    static constexpr std::string_view ClassName = "CarLooksAction";

    std::int32_t CarId = 0; // NetworkRigidbody::sessionId
    std::string Looks;      // CarLooks as JSON

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) {
        field("    CarId : ", action.CarId);
        field(", Looks : ", action.Looks);
    }
};

/// How worn the tyres of the player's car were.
class TyreHealthAction : public ActionOf<TyreHealthAction, 27> {
public:
    static constexpr std::string_view ClassName = "TyreHealthAction";

    float wfl_health = 0, wfr_health = 0, wrl_health = 0, wrr_health = 0; // as in CarWheel

    TyreHealthAction() = default;
    explicit TyreHealthAction(const CarControl& car); // as it is now

    void Start(GameSession& session, bool forward) override;
    void Update01(GameSession& session, bool forward, float t) override;

    static void Fields(auto& action, auto&& field) {
        field("", action.wfl_health);
        field("", action.wfr_health);
        field("", action.wrl_health);
        field("", action.wrr_health);
    }

protected:
    std::shared_ptr<GameAction> Clone() const override; // without the links

private:
    friend void LinkStates(const ActionLog& log);

    std::weak_ptr<TyreHealthAction> Next, Prev;
};

/// Where the ball of a football match was.
class BallStateAction : public ActionOf<BallStateAction, 5> {
public:
    static constexpr std::string_view ClassName = "BallStateAction";

    Vector3 Position;
    std::int32_t Rotation = 0; // packed
    bool WindActive = false;

    BallStateAction() = default;
    explicit BallStateAction(const Object& ball);

    Pose Place() const;

    void Start(GameSession& session, bool forward) override;
    void Update01(GameSession& session, bool forward, float t) override;

    static void Fields(auto& action, auto&& field) {
        field("", action.Position);
        field("", action.Rotation);
        field("", action.WindActive);
    }

private:
    friend void LinkStates(const ActionLog& log);

    void LeadTo(const BallStateAction& later);

    bool isNew = false;       // the ball came just then
    std::optional<Pose> next; // to which it rolled from here
};

/// The ball is hit so that one hears it. Older files don't tell.
class BallHitAction : public ActionOf<BallHitAction, 43> {
public:
    static constexpr std::string_view ClassName = "BallHitAction";

    float Volume = 0;

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) { field("", action.Volume); }
};

/// From now on the teams of a football match have so many goals. Files keep these behind all other actions.
class GoalCountAction : public ActionOf<GoalCountAction, 37> {
public:
    static constexpr std::string_view ClassName = "GoalCountAction";

    std::int32_t Red = 0, Blue = 0;

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) {
        field("    Red : ", action.Red);
        field(", Blue : ", action.Blue);
    }

private:
    std::map<FootballTeam, int> oldGoals; // until then
};

/// Joins the states of each car to one drive without gaps, and those of the tyres and the ball. A replay does it before
/// it plays.
void LinkStates(const ActionLog& log);
