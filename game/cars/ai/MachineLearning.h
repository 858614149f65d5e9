#pragma once

#include "game/cars/ai/Checkpoints.h"
#include "game/cars/ai/OpponentDriver.h"

/// When a test drive counts as failed.
struct MachineLearningConstraints {
    bool maxRacingLineDistance = true;
    float maxDistance = 5; // metres from the line
    bool maxDriftingTime = true;
    float maxTime = 4; // seconds of one slide
    bool allowRespawn = false;
    bool allowOutOfTrack = false;
};

/// Teaches opponents a course: it lets a car drive the line of a track file again and again, changes how each sector is
/// driven and keeps what isn't slower. The file holds the best so far; the program ends when nothing helps any more.
class MachineLearning : public Component {
public:
    enum class Parameter { Grip, Deceleration, LookAhead };

    Ref<AI4OrvikVehiclePhysics> driver;   // the scene's, unless told otherwise
    float stepValue = 0.01f;              // the first change of each modifier
    float simulationSpeedMultiplier = 10; // of game time
    MachineLearningConstraints constraints;
    std::string openFile, saveFile; // in the player's data folder, unless they tell another one

    /// False when the file can't be read or holds no line.
    bool StartTrial();

    // ---- How far it is ----
    Ref<RacingLine> racingLine;                       // none before the start
    int iterationCounter = 0;                         // completed passes over all sectors
    int currentSector = -1;                           // -1 in the lap that others are compared with
    double currentTime = Never, previousTime = Never; // seconds, of this run and to beat

    static constexpr double Never = std::numeric_limits<double>::infinity(); // a run that failed

    static void Describe(Description<MachineLearning>&) {}

private:
    Routine ExecuteBaseMachineLearning();
    Routine RecoverGoodModifiers();
    Routine TestParameter(std::size_t sector, Parameter parameter, bool backwards);
    Routine ExecuteTrial();
    void PlaceCheckpoints();
    void PrepareTrial();
    void FinalizeTrial();
    bool HasFailed();

    std::optional<TimeScale> timeScale;
    std::array<float, 3> steps{}; // by parameter
    int consecutiveGoodLaps = 0;
    float stuckTime = 0, driftingTime = 0; // seconds
};
