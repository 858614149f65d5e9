#pragma once

#include "platform/base/Math.h"
#include "platform/net/RoomClient.h"
#include "platform/scene/Only.h"

class FootballGoal;
class GameSession;
class NetworkRigidbody;
class UILabel;
enum class FootballTeam;

/// How a player does against the others of a match.
struct RizidOnlineMatch {
    int cones = 0, all = 0; // that he took, and that anybody did, while he wasn't alone

    float GetRank() const { return all > 0 ? 100 * float(cones) / float(all) : 50; } // his share of them
};

/// A match and its rules: all start together, go after the same cones, and begin anew some seconds after the end. It
/// stands in every level and is switched on only among other players.
///
/// The room's master keeps the clock and places the cones. When he goes, the next one takes over where he was.
///
/// It has several sources: Match.cpp is the way from start to start, MatchCones.cpp the cones and who has taken how
/// many, MatchFootball.cpp the ball and its goals, MatchPlayers.cpp those who come and go, MatchFriends.cpp what else
/// players do for each other.
class InitializeMultiplayerTimeTrialMode : public Component {
public:
    static inline Only<InitializeMultiplayerTimeTrialMode> instance;

    /// The one that is being played; null when there is no match, or only a replay of one.
    static InitializeMultiplayerTimeTrialMode* Running();

    Ref<UILabel> restartCountdown;      // seconds until the next match, at the end of one
    Ref<Object> restartNotice;          // that there will be one, before they are counted
    Ref<Object> restartButton;          // by which the master begins it sooner
    Ref<Object> likeButton;             // for the winner
    Ref<Object> talk;                   // what the others say about the result
    std::vector<Ref<Object>> tutorials; // for driving together, looking on, football and cone battles

    static constexpr float Apart = 15; // metres, between cars, and from them to a new cone
    static constexpr float Last = 60;  // seconds, for which nobody new is let in

    // ---- From start to start ----
    Pose randomCarPos() const;   // a free place, from where the player sees the middle of the field
    void Clear();                // the last one: another game or a replay may follow in this level
    void Init();                 // the session is ready: it shows the player's car to the others
    Routine WaitForPlayers();    // before the countdown, which is the same for all
    void StartMultiplayerMode(); // Go!
    void End();                  // the time is up: says who has won
    void Abandon();              // the player goes before that
    void sendRestartGameRPC();   // the master doesn't want to wait

    static RoomPlayer* Winner(); // of equal ones the player himself; null when there is no match

    /// All who are in the match. Its result still names who has left since the end, and not who has come.
    static std::vector<const RoomPlayer*> BestFirst();

    /// How many cones each driver has, the best first; also in the replay of a match.
    struct Standing {
        std::string name;
        int cones = 0;
        bool isMe = false;
        std::string flag{}; // that he holds out in a replay: in football his team's
    };
    static std::vector<Standing> GetStandings();
    static bool HadRivals(); // who may have given up since
    static bool IsDraw();    // somebody has as many as the best

    static Object* CarOf(const RoomPlayer* player); // null when he has none here

    void PlaceCone();      // the master does, somewhere else, for everybody
    RizidOnlineMatch mine; // the player's own

    // ---- Football ----
    static FootballTeam TeamOf(const RoomPlayer& player);
    static FootballTeam MyTeam();
    static std::string FlagOf(const RoomPlayer& player); // his team's; empty when he plays something else
    static int GoalsOf(FootballTeam team);               // likewise
    void SetFootballCarPos(bool isNew = false);          // for a kick-off
    void GotFootballGoal(const FootballGoal& goal);      // the ball is in it

    // ---- Between players ----
    static std::optional<Pose> PlaceBeside(const NetworkRigidbody& car); // for who comes to drive with him
    void Like(NetworkRigidbody& car);                                    // its driver
    void SaveRallyTime(double seconds);                                  // of a climb, for the others' boards
    void ShowLaunch(bool isHeld); // the player's car stands at full throttle, or is let go

    // ---- Messages ----
    void coneCollected(NetworkRigidbody* car);
    void OnResultLike();
    void SpawnRaceTimer(); // friends want to race each other

    // ---- Calls from the master ----
    void updateTimer(int secondsLeft);
    void ShowGameOver();
    void UpdateRestartCounter(int seconds);
    void ResetMultiLevelFast();
    void ResetMultiLevel(std::string track);
    void SpawnCone(Vector3 position, Vector3 up);
    void updateScore(RoomPlayer* player, int score);   // for who comes later
    void ShowStock(Vector3 place, std::int32_t whole); // likewise; see Restock

    void gotFootballGoalV2(FootballTeam team, RoomPlayer* scorer, int score, std::uint32_t time);

    // ---- Calls from everybody ----
    void ICollectTheCone2(int cones, std::string effect);
    void IGotLike();
    void LaunchPress() { Launch(true); }
    void LaunchRelease() { Launch(false); }
    void SpawRaceTimerOnline();

    static void Describe(Description<InitializeMultiplayerTimeTrialMode>& match);
    void OnCreate() override;
    void OnFrame() override;

private:
    void Forget();
    void Launch(bool isHeld);
    Routine Appear();
    void OpenRoom(); // for a new match; the master does
    Routine ShowTutorial();
    void GiveWay(int toPlayersBelow, float enough);
    Routine MakeRoom();
    void KeepClock();
    static int TimeLeft(); // in seconds, as the room knows it; 0 before its first match and after each
    void TakeClock();      // whoever comes to a match, or leads it from now on: he may not have heard the last one
    Routine AutoRestart();

    Routine spawnCone(); // a second after one was taken
    void CountCone(NetworkRigidbody& car);
    void LogCount(const RoomPlayer& driver);
    void LogCount(const NetworkRigidbody& car, int cones);
    void LogGoals();
    void LetTakeCone(const Object* car);
    void BreakEffect(const std::string& effect, const Object* collector);

    void TakeInCars();
    void ShowTeams();
    void OnPlayerEntered(RoomPlayer& player);
    void OnPlayerLeft(RoomPlayer& player);
    void TakeSeatOfGone();
    struct Moment {
        float timeLeft; // seconds
        std::optional<Pose> cone;
    };
    void GoOn(const Moment& from);
    void OnMasterChanged(RoomPlayer& master);
    void WatchMaster();

    Ref<GameSession> session;
    Ref<Object> winnersCar;                  // at the end, while he is there
    std::map<std::string, int> scoresOfGone; // by player: whoever comes back into this match goes on with his
    std::vector<RoomPlayer> goneSinceEnd;
    int latest = std::numeric_limits<int>::max(); // the number of the last player who came before the end
    std::optional<Moment> goesOn; // from there the session begins anew here only, in the middle of the match
    bool playingAlone = true;     // nobody else was there when a cone was taken
    bool hasMet = false;          // the player stands beside somebody with whom he wants to drive
    int restartCounter = 0;       // seconds until the next match
    double lastSubmitTime = -1e9; // real time at which this machine last said that it is there
};

using Match = InitializeMultiplayerTimeTrialMode; // as everybody calls it
