#pragma once

#include "game/backend/gamedata/GameData.h"
#include "game/world/climbs/LooseSand.h"

#include <string>
#include <vector>

class CarControl;
class GameSession;
class Signpost;
class WorldLabel;

/// A climb against the clock: through a gate at its foot, along the way, through the gate at its end. Who leaves the
/// way begins again. A board at the first gate shows the best time.
class TimedClimb : public Component {
public:
    GameData::Climb climb{};   // as records and boards call it
    Ref<Object> start, finish; // its gates, of the level's model

    static bool IsOn(); // one is being timed

    static void Describe(Description<TimedClimb>& climb);
    void OnCreate() override { all.push_back(this); }
    void OnStart() override;
    void OnPhysicsStep() override;
    void OnFrame() override;
    void OnDestroy() override { std::erase(all, this); }

protected:
    struct Kind; // what climbs differ in, besides their ways
    virtual const Kind& Of() const = 0;
    virtual bool IsOnWay(const Vector3& car) const = 0;
    virtual std::optional<LooseSand::Slope> Sand() const = 0; // that lies there, if any

private:
    static inline std::vector<TimedClimb*> all;

    enum class Event { None, Started, Finished };
    Event Follow(const Vector3& car, float now);
    void Recount(const GameSession& session);
    void ShowTime(const GameSession& session, bool hasJumped) const;
    void ShowWay() const; // to the start, if he has never been up; then to the finish
    void AscendStarted();
    void AscendFinished();
    void KeepSample(const CarControl& car);
    std::string KeyOf(const char* what) const;
    void ReadBest();
    void ShowBest(const std::string& player, double seconds);

    // Of the climb that is on or was the last one, on the session's clock
    bool isOn = false;
    float began = 0, ended = -100;
    Vector3 lastPlace; // of the player's car, when it was last looked for
    float lastLook = 0;
    float latest = 0;

    Ref<WorldLabel> board;
    std::string shownBest; // on it; empty while nobody has been up
    Ref<Signpost> signpost;
    double lastScore = 0; // seconds; 0: nobody has been up yet
    std::string lastPlayer;
    int steps = 0;
    std::vector<Vector3> positions, velocities;
    LooseSand sand;
};

/// Up a great dune, whose sand holds the car back.
class DuneManager final : public TimedClimb {
public:
    float DunesDrag = 3;         // where the slope begins; who comes fast is up sooner
    float dunesPowerRange = 200; // metres from there to where the sand lets go

    static void Describe(Description<DuneManager>& dune);

protected:
    const Kind& Of() const override;
    bool IsOnWay(const Vector3& car) const override;
    std::optional<LooseSand::Slope> Sand() const override;
};

/// Along a marked course.
class RaceManager final : public TimedClimb {
public:
    bool isSandy = true;

    static void Describe(Description<RaceManager>& course);

protected:
    const Kind& Of() const override;
    bool IsOnWay(const Vector3& car) const override;
    std::optional<LooseSand::Slope> Sand() const override;
};
