#pragma once

#include "platform/audio/Audio.h"
#include "platform/render/Visible.h"
#include "platform/scene/Only.h"

#include <map>

/// The numbers travel between players.
enum class FootballTeam { None, Red, Blue };

class FootballGoal;

/// A pitch for football with cars. There is one exactly in football levels.
class FootballGameController : public Component {
public:
    static inline Only<FootballGameController> Instance;

    static bool IsMatch(); // two teams play here, and nobody drives alone

    Ref<Object> CenterSpawn;             // where the ball begins
    Ref<Object> Fence;                   // keeps the ball on the pitch in matches; who plays alone has the whole arena
    std::vector<Ref<Object>> ScoreCards; // below each "redScore", "redTeam" and the same in blue
    std::vector<FootballGoal*> goals;    // both stand as long as the level
    std::map<FootballTeam, int> shownGoals; // by a replay, of each team; in a match, as the log tells them

    void KickOff(); // with the ball in the middle

    /// For a replay, which knows a ball's place every so many seconds; it rolls on from there. Also where nobody plays a
    /// match.
    static void ShowBallAt(const Pose& place, float interval, bool forward);

    static void Describe(Description<FootballGameController>& match);
    void OnCreate() override { Instance = this; }
    void OnStart() override;
    void OnFrame() override;

private:
    void BeginAnew();
    void CountGoal(const Vector3& before, const Vector3& after, int count);

    static inline Vector3 shownAt; // the ball, by a replay
};

/// Arrows on the grass before the ball, in the colour of the player's team, towards the goal that he has to hit.
class GoalMarker : public Visible {
public:
    static void Describe(Description<GoalMarker>&) {}
    void AddTo(DrawList& list) override;
};

/// The inside of a goal. Who plays alone may score, too, but nobody counts.
class FootballGoal : public Component {
public:
    FootballTeam Team = FootballTeam::None; // that defends it
    float disableGoalEffectAfter = 5;       // seconds of joy, until the ball is in the middle again
    SoundPtr sigh;                          // of the crowd, when the ball hits a post

    bool Holds(const Vector3& ball) const; // whether it lies in there

    /// Shows a goal that was scored here so many seconds ago.
    void GotFootballGoalV2(float ago);

    static void Describe(Description<FootballGoal>& goal);
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnGameObjectCollision(Object* post);

private:
    Routine ShowGo();

    double lastGoalTime = -1e9; // game time
};
