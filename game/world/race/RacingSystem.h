#pragma once

#include "game/cars/ai/Opponents.h"
#include "game/cars/ai/RacingLine.h"
#include "platform/scene/Only.h"

class AI4OrvikVehiclePhysics;
class CarControl;
class GameSession;
class NetworkRigidbody;

/// How the player's race stands: all of it begins anew with the next one.
struct RaceState {
    int lapNumber = 0;         // that he has driven
    float trackPercentage = 0; // of the present one, 0 to 1
    int order = 1;             // his place
    int toldOrder = 0;         // the place that he knows of
    float newPlace = 0;        // seconds that he has had another one
    float latestTotal = -1;    // laps that he has driven
    float leftOut = 0;         // laps that he has to drive for a short cut
    float latest = 0; // on the session's clock, like the next
    std::optional<float> began, ended;

    enum Offence { WrongWay, OutOfRoad, TooFast };
    std::array<int, 3> fines{}; // for each offence, one each time
    bool isInWrongWay = false, isOutOfRoad = false;
    float totalOutOfRoadTime = 0; // seconds
    int wrongWayTime = 0;         // steps
    int offRoadTime = 0;          // steps until he counts as back
};

/// A race along the level's line: how far everybody is, who leads, and when it is over. It does nothing unless a race
/// is what the player chose.
class RacingSystem : public Component, public RaceState {
public:
    static inline Only<RacingSystem> instance;
    static RacingSystem* Current(); // the race that is driven; null when something else is played

    int requiredLapNumber = 2;
    Ref<RacingLine> line;
    Ref<Object> grid;        // places to start from, the first in front
    Ref<Object> startLights; // red ones before the green, until the way is free
    Ref<Object> confetti;    // falls when the player comes home among the first three, until the lights go on
    std::string racingAudio; // music, from the start to the player's finish

    Pose GridPlace(int opponent) const;
    Pose PlayersPlace() const { return grid->Children().back()->WorldPose(); } // behind all others

    // ---- The player's race ----
    static void Fine(Offence why); // through the log, so that replays know it
    float RaceTime() const;        // seconds, from one after the start on

    /// For his place, less for each second and each fine.
    int FinalScore() const;

    int RacerCount() const { return int(racers.size()); }
    bool AreOthersHome() const; // and he isn't

    struct Standing {
        std::string name;
        bool isPlayer = false;
        float behind = 0; // seconds after the first
    };
    /// Everybody, the first one last.
    std::vector<Standing> GetRanking() const;

    static void Describe(Description<RacingSystem>& race);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnPhysicsStep() override;
    void OnFrame() override;

private:
    struct Racer {
        Ref<NetworkRigidbody> car;
        Ref<AI4OrvikVehiclePhysics> driver; // none in the player's car, like the next
        Ref<FollowCone> opponent;           // who has a name
        LineProgress progress;
        float finishTime = 0; // on the session's clock; 0 until then
        float form = 0;       // metres that he can be before the middle of the opponents just now

        /// The higher, the farther; whoever has come home is before all who still drive.
        float Rank() const { return finishTime > 0 ? 1e4f - finishTime : progress.Total(); }
    };

    void BeginAnew();
    void LineUp(const GameSession& session);
    void LeadLapping(const GameSession& session);
    void Follow(Racer& racer);
    void Recount(const GameSession& session);
    void Finish(Racer& racer, GameSession& session);
    void ShowEnd(const GameSession& session);
    float Now() const; // on the session's clock, which stops for the race when the player is home
    Vector3 BesideRoad(float finish) const;
    void SpreadOut();
    void KeepTogether(const GameSession& session);
    void PlayMusic(bool isDriven);
    void WatchPlayer(GameSession& session);
    void TellShortCut(GameSession& session, float laps);
    void TellPlace(GameSession& session);
    void WatchOffences(const CarControl& car, float way);

    std::vector<Racer> racers; // as in the session
    bool hasMusic = false;

    static constexpr int LookAbout = 4; // steps from one look of a driver at the others to the next
    int sinceLook = 0;
};
