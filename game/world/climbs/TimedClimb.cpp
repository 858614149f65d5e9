/*
 * Times the player's car from a start gate to a finish gate and keeps the best time on a board. In
 * each frame OnFrame passes the car's place to Follow, which compares it with the last one and
 * reports a start or a finish; outside replays these clear and send the records. When the clock
 * has jumped, Recount works out the state anew from the action log instead. The physics steps hold
 * cars in the sand and sample the player's way. The subclasses supply the way, the sand, and the
 * words and sampling rates.
 */
#include "game/world/climbs/TimedClimb.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/GameSession.h"
#include "game/session/Tricks.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/actions/CarActions.h"
#include "game/session/hud/Signpost.h"
#include "game/session/hud/TimedObject.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/gates/PortalSpawner.h"
#include "platform/base/Numbers.h"
#include "platform/physics/Physics.h"
#include "platform/physics/RigidBody.h"
#include "platform/ui/WorldText.h"

static const Register<DuneManager> registerDuneManager;
static const Register<RaceManager> registerRaceManager;

struct TimedClimb::Kind {
    const char *icon, *word;
    int everySteps, mostSamples; // of the car's way, for the records
};

void TimedClimb::Describe(Description<TimedClimb>& climb) {
    climb.Fields<&TimedClimb::climb, &TimedClimb::start, &TimedClimb::finish>();
}

bool TimedClimb::IsOn() {
    return std::ranges::any_of(all, [](const TimedClimb* climb) { return climb->isOn; });
}

// ---- The best time ----

void TimedClimb::OnStart() {
    signpost = Signpost::Add();
    board = object.GetInChildren<WorldLabel>();
    // A sign's local position below the climb is taken as its offset from the gate, so one layout
    // of signs fits wherever the gates stand. Signs that are not there are skipped.
    for (const auto& [name, gate] : {std::pair("Best", start), {"Start", start}, {"Finish", finish}})
        if (Object* const sign = object.FindChild(name))
            sign->SetWorldPose({gate->ToWorld(sign->LocalPosition()), gate->Rotation()});
    ReadBest();
}

/// Of what is stored about this climb.
std::string TimedClimb::KeyOf(const char* what) const {
    constexpr const char* names[] = {"Dune", "Dune2", "Race", "Race2", "Race3"};
    return Text(names[int(climb)], what);
}

/// What players have reached everywhere; in this level somebody may have been faster since.
void TimedClimb::ReadBest() {
    constexpr double secondsOfDay = 24 * 60 * 60; // scores are kept in days
    // A stored 0.0005 gives 43.2 seconds. Text that is no number counts as 0, which means that no
    // time is known.
    const double known = ParseNumber(PlayerPrefsWrapper::GetString(KeyOf("TopScore"), "0")).value_or(0) * secondsOfDay;
    if (known > 0 && (lastScore <= 0 || known < lastScore)) {
        lastScore = known;
        lastPlayer = PlayerPrefsWrapper::GetString(KeyOf("TopPlayer"));
    }
    ShowBest(lastPlayer, lastScore);
}

void TimedClimb::ShowBest(const std::string& player, double seconds) {
    shownBest = seconds > 0 ? player + "  " + Fixed(seconds, 1) : "";
}

// ---- The climb ----

/// Whether a car has gone through a gate, in its direction, within so many seconds.
static bool Passes(const Object& gate, const Vector3& from, const Vector3& to, float seconds) {
    // The gate must lie between two looks, and the step must be shorter than the limit, so that a
    // car moved by other means doesn't count. After 0.1 s the limit is 12 m, as 70 * 0.1 is only
    // 7; after 0.5 s it is 35 m.
    constexpr float leap = 12, fastest = 70; // metres, m/s: beyond both it was put there
    const Vector3 before = gate.ToLocal(from), after = gate.ToLocal(to);
    return before.z < 0 && after.z >= 0 && std::abs(after.x) < 7 && std::abs(after.y) < 8 &&
           Distance(from, to) < std::max(leap, fastest * seconds);
}

// Each call moves lastPlace and lastLook on, so it must be made just once for each new place. The
// start is tested even during a climb: going through it again sets the clock back to zero. The
// finish comes before the check of the way, so a car that has just passed it still gets its time.
TimedClimb::Event TimedClimb::Follow(const Vector3& car, float now) {
    const Vector3 before = std::exchange(lastPlace, car);
    const float passed = now - std::exchange(lastLook, now);
    if (Passes(*start, before, car, passed) && IsOnWay(car)) {
        isOn = true;
        began = now;
        return Event::Started;
    }
    if (isOn && Passes(*finish, before, car, passed)) {
        isOn = false;
        ended = now;
        return Event::Finished;
    }
    isOn = isOn && IsOnWay(car);
    return Event::None;
}

/// Follows the car through the log, up to where it is now.
void TimedClimb::Recount(const GameSession& session) {
    // The events that Follow returns are dropped here, so a recount changes only the state of the
    // clock and never stores or sends a result a second time. The end is put far back, so that
    // ShowTime doesn't take it for a recent one.
    isOn = false;
    ended = -100;
    for (const auto& state : GetActions<CarStateAction>(session.actions, session.CurrentTime))
        if (state->CarId == session.rigidPlayer->sessionId) Follow(state->Position, state->TimeStart);
}

void TimedClimb::ShowTime(const GameSession& session, bool hasJumped) const {
    constexpr float shown = 2; // seconds, at the end of a climb in a replay
    const float now = session.CurrentTime;
    // A climb that ended at 61.5 stays on screen until 63.5. The lower bound matters when a replay
    // goes back to a moment before the end.
    const bool hasJustEnded = session.IsReplay && now >= ended && now < ended + shown;
    if (isOn) Tricks::instance->styleGui->Set(Fixed(now - began, 1), Of().icon, Of().word, true);
    else if (hasJustEnded) Tricks::instance->styleGui->Set(Fixed(ended - began, 1), Of().icon, Of().word, false);
    else if (hasJumped && !IsOn()) Tricks::instance->Hide(); // the time of another moment
}

void TimedClimb::ShowWay() const {
    if (isOn) signpost->LeadTo(finish->ToWorld({0, 7, 0}), "Finish");
    else if (IsOn()) signpost->Hide();
    else signpost->LeadTo(start->ToWorld({0, 7, 0}), Of().word, PlayerPrefsWrapper::GetInt(KeyOf("Climbed")));
}

void TimedClimb::OnFrame() {
    if (board) board->text = shownBest.empty() ? Translations::Get("Best time") + "  -" : shownBest;
    GameSession* const session = GameSession::instance.Get();
    if (!session || !session->rigidPlayer) return;
    if (session->isGameOver) return void(isOn = false); // the result takes the place of its time
    const float now = session->CurrentTime, before = std::exchange(latest, now);
    // Following the car across a jump would compare places from two unrelated moments, so such a
    // frame only recounts.
    const bool hasJumped = now < before || ReplayPlayer::HasJumped(before);
    if (hasJumped) Recount(*session);
    else {
        const Event event = Follow(session->rigidPlayer->object.Position(), now);
        if (event == Event::Started && !session->IsReplay) AscendStarted();
        if (event == Event::Finished && !session->IsReplay) AscendFinished();
    }
    ShowTime(*session, hasJumped);
    if (signpost) ShowWay();
}

void TimedClimb::OnPhysicsStep() {
    const GameSession* const session = GameSession::instance.Get();
    if (!session || !session->carControl) return;
    if (const auto slope = Sand()) sand.Hold(*slope, [this](const Vector3& car) { return IsOnWay(car); });
    if (isOn && !session->IsReplay) KeepSample(*session->carControl);
}

void TimedClimb::KeepSample(const CarControl& car) {
    // With 5 and 100, a dune keeps the steps 5, 10 and so on up to 500; with 30 and 300, a course
    // goes on up to step 9000. Places and velocities are added in pairs, so the same index means
    // the same moment in both.
    if (++steps % Of().everySteps != 0 || int(positions.size()) >= Of().mostSamples) return;
    positions.push_back(car.object.Position());
    velocities.push_back(car.rigidbody()->Velocity());
}

void TimedClimb::AscendStarted() {
    if (PortalSpawner::instance) PortalSpawner::instance->DeletePortal(); // it would cut the way short
    steps = 0;
    positions.clear();
    velocities.clear();
    GameData::ClimbStarted(climb);
}

void TimedClimb::AscendFinished() {
    constexpr float untilBest = 5; // seconds
    const float seconds = ended - began;
    // This must be settled before lastScore is overwritten below.
    const bool isBest = lastScore <= 0 || seconds < lastScore;
    const std::string best = isBest ? "Best time" : Text("_tBest timet_ _s", Fixed(lastScore, 1), "s_");
    if (isBest) {
        lastScore = seconds;
        lastPlayer = playerName;
    }
    // The board shows this run first, even a slower one. With a best of 43.2, a run of 45.0 stands
    // there for five seconds, until ReadBest puts back the 43.2 or a faster time stored meanwhile.
    ShowBest(playerName, seconds);
    CallLater(untilBest, [this] { ReadBest(); });
    PlayerPrefsWrapper::SetInt(KeyOf("Climbed"), 1);
    GameData::ClimbFinished(climb, positions, velocities);
    if (const auto match = Match::Running()) match->SaveRallyTime(seconds);
    Tricks::instance->ShowEvent(Fixed(seconds, 1), Of().icon, best.c_str(), 4);
}

// ---- Dunes ----

void DuneManager::Describe(Description<DuneManager>& dune) {
    dune.Base<TimedClimb>();
    dune.Fields<&DuneManager::DunesDrag, &DuneManager::dunesPowerRange>();
}

const TimedClimb::Kind& DuneManager::Of() const {
    static constexpr Kind kind{"duneclimb", "Dune climb", 5, 100};
    return kind;
}

/// Between the gates, and not far to the side.
bool DuneManager::IsOnWay(const Vector3& car) const {
    constexpr float reach = 45, room = 0.03f; // metres; share of the way, at both ends
    const Vector3 way = finish->Position() - start->Position(), gone = car - start->Position();
    // The car is projected onto the line between the gates: 0 is the start, 1 the finish. If they
    // are 200 m apart, the way reaches 6 m beyond either. The gates must not stand in the same
    // place, since the square of their distance is the divisor.
    const float share = Dot(gone, way) / Dot(way, way);
    return share > -room && share < 1 + room && (gone - way * share).Length() < reach;
}

std::optional<LooseSand::Slope> DuneManager::Sand() const {
    const Vector3 foot = start->Position(), up = (finish->Position() - foot).Normalized();
    return LooseSand::Slope{foot, up, DunesDrag, dunesPowerRange};
}

// ---- Courses ----

void RaceManager::Describe(Description<RaceManager>& course) {
    course.Base<TimedClimb>();
    course.Fields<&RaceManager::isSandy>();
}

const TimedClimb::Kind& RaceManager::Of() const {
    static constexpr Kind kind{"race", "Hill climb", 30, 300};
    return kind;
}

/// As long as one of its wheels may be. Beside a ramp or below it the course is higher than the car.
bool RaceManager::IsOnWay(const Vector3& car) const {
    constexpr float reach = 2, higher = 0.8f; // metres
    // The cast begins above the car so that it also finds a course that lies higher. For a car at
    // height 10, a course at 10.5 counts as under it and one at 11 doesn't; finding none means
    // that it has left the way.
    const auto course =
        Physics::SphereCast(car + Vector3::Up * 4, reach, -Vector3::Up, 100, {.layers = MaskOf("race")});
    return course && course->point.y < car.y + higher;
}

/// It is rolled hard, but flies about all the same.
std::optional<LooseSand::Slope> RaceManager::Sand() const {
    // The default slope has no drag, so LooseSand gives the cars dust without slowing them. With
    // no slope at all, OnPhysicsStep leaves the sand alone.
    return isSandy ? std::optional(LooseSand::Slope()) : std::nullopt;
}
