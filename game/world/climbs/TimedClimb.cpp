#include "game/world/climbs/TimedClimb.h"

#include "game/backend/gamedata/GameData.h"
#include "game/core/storage/Stored.h"
#include "game/multiplayer/match/MatchController.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/hud/TimedObject.h"
#include "platform/base/Numbers.h"
#include "platform/physics/Physics.h"
#include "platform/physics/RigidBody.h"
#include "platform/scene/Scene.h"
#include "platform/ui/WorldText.h"

static const Register<DuneManager> registerDuneManager;
static const Register<RaceManager> registerRaceManager;

bool TimedClimb::IsOn() { return running.Get(); }

// ---- The best time ----

void TimedClimb::OnStart() {
    start = Object::Find(Of().startGate);
    finish = Object::Find(Of().finishGate);
    if (!start || !finish) return Debug::LogError("a climb has no gates in ", Scene::Name());
    board = object.GetInChildren<WorldLabel>();
    if (board) board->object.SetWorldPose({start->ToWorld({0, 5.4f, -0.2f}), start->Rotation()});
    constexpr double secondsOfDay = 24 * 60 * 60; // scores are kept in days
    lastScore = ParseNumber(PlayerPrefsWrapper::GetString(ScoreKey() + "TopScore", "0")).value_or(0) * secondsOfDay;
    lastPlayer = PlayerPrefsWrapper::GetString(ScoreKey() + "TopPlayer");
    ShowBest();
}

void TimedClimb::ShowBest() const {
    if (board) board->text = lastScore > 0 ? lastPlayer + "  " + Fixed(lastScore, 1) : "-";
}

// ---- The climb ----

/// Whether something has gone through a gate, in its direction.
static bool Passes(const Object& gate, const Vector3& from, const Vector3& to) {
    const Vector3 before = gate.ToLocal(from), after = gate.ToLocal(to);
    return before.z < 0 && after.z >= 0 && std::abs(after.x) < 7 && std::abs(after.y) < 8 && Distance(from, to) < 5;
}

void TimedClimb::OnPhysicsStep() {
    const GameSession* const session = GameSession::instance.Get();
    if (!session || !session->carControl || !start || !finish || session->IsReplay) return;
    SlowDown();
    const CarControl& car = *session->carControl;
    const Vector3 place = car.object.Position(), before = std::exchange(lastPlace, place);
    if (Passes(*start, before, place)) AscendStarted();
    if (running.Get() != this) return;
    if (Passes(*finish, before, place)) return AscendFinished();
    if (!IsOnWay(car)) return cancelRun();
    if (++steps % Of().everySteps != 0 || int(positions.size()) >= Of().mostSamples) return;
    positions.push_back(place);
    velocities.push_back(car.rigidbody()->Velocity());
}

void TimedClimb::AscendStarted() {
    running = this;
    timer = 0;
    steps = 0;
    positions.clear();
    velocities.clear();
    GameData::ClimbStarted(GameData::Climb(Record()));
}

void TimedClimb::OnFrame() {
    if (running.Get() != this) return;
    timer += Time::Delta();
    GameSession::instance->styleGui->Set(Fixed(timer, 1), Of().icon, Of().word, true);
}

void TimedClimb::AscendFinished() {
    const bool isBest = lastScore <= 0 || timer < lastScore;
    if (isBest) {
        lastScore = timer;
        lastPlayer = playerName;
        ShowBest();
    }
    GameData::ClimbFinished(GameData::Climb(Record()), positions, velocities);
    if (const auto match = InitializeMultiplayerTimeTrialMode::Running()) match->SaveRallyTime(timer);
    GameSession::instance->ShowEvent(Fixed(timer, 1), Of().icon, isBest ? "Best time" : Of().word, 4);
    cancelRun();
}

void TimedClimb::cancelRun() {
    if (running.Get() == this) running = nullptr;
}

// ---- Dunes ----

void DuneManager::Describe(Description<DuneManager>& dune) {
    dune.Fields<&DuneManager::DunesDrag, &DuneManager::dunesPowerRange>();
}

static bool IsNight() { return Scene::Name() == "SandDuneDriftNight"; }
static bool IsAtSea() { return Scene::Name() == "AircraftCarrier"; }

const TimedClimb::Kind& DuneManager::Of() const {
    static constexpr Kind kind{"duneStart", "duneFinish", "duneclimb", "Dune climb", 5, 100};
    return kind;
}
int DuneManager::Record() const { return int(IsNight() ? GameData::Climb::Dune2 : GameData::Climb::Dune); }
std::string DuneManager::ScoreKey() const { return IsNight() ? "Dune2" : "Dune"; }

/// Between the gates, and not far to the side.
bool DuneManager::IsOnWay(const CarControl& car) const {
    constexpr float reach = 45; // metres
    const Vector3 way = finish->Position() - start->Position(), gone = car.object.Position() - start->Position();
    const float share = Clamp01(Dot(gone, way) / Dot(way, way));
    return (gone - way * share).Length() < reach;
}

/// Only who goes up is held back, less and less towards the top.
void DuneManager::SlowDown() {
    const Vector3 up = (finish->Position() - start->Position()).Normalized();
    for (NetworkRigidbody* const body : NetworkRigidbody::all) {
        CarControl& car = *body->object.Get<CarControl>();
        const float climbs = std::max(Dot(body->rigidbody()->Velocity().Normalized(), up), 0.0f);
        const float left = 1 - Distance(car.object.Position(), start->Position()) / dunesPowerRange;
        car.DunesDrag = IsOnWay(car) ? climbs * DunesDrag * std::max(left, 0.0f) : 0;
    }
}

// ---- Courses ----

const TimedClimb::Kind& RaceManager::Of() const {
    static constexpr Kind hill{"raceStart", "raceFinish", "race", "Hill climb", 30, 300};
    static constexpr Kind tower{"climbStart", "climbFinish", "race", "Hill climb", 30, 300};
    return IsAtSea() ? tower : hill;
}
int RaceManager::Record() const {
    return int(IsNight() ? GameData::Climb::Race3 : IsAtSea() ? GameData::Climb::Race2 : GameData::Climb::Race);
}
std::string RaceManager::ScoreKey() const { return IsNight() ? "Race3" : IsAtSea() ? "Race2" : "Race"; }

bool RaceManager::IsOnWay(const CarControl& car) const {
    const Vector3 above = car.object.Position() + Vector3::Up * 2;
    return Physics::Raycast(above, -Vector3::Up, 100, {.layers = MaskOf("race")}).has_value();
}
