#pragma once

#include "platform/scene/Only.h"

/// The numbers travel between players.
enum class FootballTeam { None, Red, Blue };

/// A football match with cars. There is one exactly in football levels.
class FootballGameController : public Component {
public:
    static inline Only<FootballGameController> Instance;

    Ref<Object> CenterSpawn; // where the ball begins
    int redTeamScore = 0, blueTeamScore = 0;

    void KickOff(); // with the ball in the middle

    static void Describe(Description<FootballGameController>& match);
    void OnCreate() override { Instance = this; }
    void OnStart() override;
};

/// The inside of a goal. Who plays alone may score, too, but nobody counts.
class FootballGoal : public Component {
public:
    FootballTeam Team = FootballTeam::None; // that defends it
    float disableGoalEffectAfter = 5;       // seconds of joy, until the ball is in the middle again

    /// Shows a goal that was scored here so many seconds ago.
    void GotFootballGoalV2(float ago);

    static void Describe(Description<FootballGoal>& goal);
    void OnTriggerEnter(Collider& other) override;
};
