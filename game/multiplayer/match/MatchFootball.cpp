// Football: two teams of cars and one ball.

#include "game/backend/gamedata/GameData.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/physics/CarControl.h"
#include "game/garage/looks/PrepareRacer.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/match/Match.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/GameSession.h"
#include "game/session/actions/CarActions.h"
#include "game/world/football/FootballGame.h"
#include "platform/base/Debug.h"
#include "platform/net/NetworkView.h"

FootballTeam Match::TeamOf(const RoomPlayer& player) {
    return static_cast<FootballTeam>(PlayerKeys::FootballTeam.In(player.properties));
}

// In a replay the count comes from shownGoals, and FootballGameController::Instance must exist for
// it. In a live match the room's properties hold it, and whatever isn't Red reads Blue's.
int Match::GoalsOf(FootballTeam team) {
    const GameSession* const game = GameSession::instance.Get();
    if (game && game->IsReplay) return FootballGameController::Instance->shownGoals[team];
    const RoomProperties& room = Rooms::Client().room.properties;
    return (team == FootballTeam::Red ? RoomKeys::RedTeamScore : RoomKeys::BlueTeamScore).In(room);
}

FootballTeam Match::MyTeam() { return TeamOf(Rooms::Client().Me()); }

/// The best players of a team stand in front; of equal ones, who came first.
static int PlaceInTeam(const RoomPlayer& me) {
    // He never counts as before himself: his lead is 0 and his number isn't below his own. With
    // score 2 and number 4, behind team-mates with score 3 and with score 2 and number 1, he gets
    // place 3.
    const auto isBefore = [&me](const auto& entry) {
        const RoomPlayer& other = entry.second;
        const int lead = PlayerKeys::Score.In(other.properties) - PlayerKeys::Score.In(me.properties);
        return Match::TeamOf(other) == Match::TeamOf(me) && (lead > 0 || (lead == 0 && other.number < me.number));
    };
    return 1 + static_cast<int>(std::ranges::count_if(Rooms::Client().players, isBefore));
}

// Cars of this machine don't count, so the one about to be moved can't bar the spot on which it
// stands.
static bool IsTaken(const Object& spot) {
    constexpr float near = 5; // metres
    return std::ranges::any_of(NetworkRigidbody::all, [&spot](const NetworkRigidbody* car) {
        return !car->IsMine && Distance(car->object.Position(), spot.Position()) < near;
    });
}

/// Whoever comes while the others play takes the next place that is free. At a kick-off all change places at once.
void Match::SetFootballCarPos(bool isNew) {
    NetworkRigidbody* const car = session->rigidPlayer.Get();
    const FootballTeam team = MyTeam();
    if (!car || team == FootballTeam::None) return;
    const std::string name = team == FootballTeam::Blue ? "BlueTeamSpawn" : "RedTeamSpawn";
    int place = PlaceInTeam(Rooms::Client().Me());
    // Only a newcomer looks further: if RedTeamSpawn2 is taken he tries RedTeamSpawn3, until one
    // is free or no such object exists, which ends in the error below. At a kick-off the others
    // still stand at their old places, so the rank alone decides.
    const Object* spot = Object::Find(name + std::to_string(place));
    while (isNew && spot && IsTaken(*spot)) spot = Object::Find(name + std::to_string(++place));
    if (!spot) return Debug::LogError(" spawn point is null");
    // Only the level part of the way to the centre is used, lest the car be tilted where the two
    // points differ in height.
    const Vector3 ahead = Horizontal(FootballGameController::Instance->CenterSpawn->Position() - spot->Position());
    car->Teleport(spot->Position(), Quaternion::Look(ahead));
    ShowTeams();
}

// Empty outside football and for a player without a team. ShowTeams then leaves his flag as it is.
std::string Match::FlagOf(const RoomPlayer& player) {
    const FootballTeam team = FootballGameController::Instance ? TeamOf(player) : FootballTeam::None;
    return team == FootballTeam::Red ? "RED" : team == FootballTeam::Blue ? "BLUE" : "";
}

/// In football each driver holds out his team's flag.
void Match::ShowTeams() {
    if (!FootballGameController::Instance) return;
    if (session->carControl) session->carControl->setFlagOut(true);
    // A player whose car isn't here yet is passed over. TakeInCars calls this again after each car
    // that it takes in.
    for (const auto& [number, player] : Rooms::Client().players) {
        const Object* const car = CarOf(&player);
        PrepareRacer* const driver = car ? car->GetInChildren<PrepareRacer>() : nullptr;
        const std::string flag = FlagOf(player);
        if (driver && !flag.empty()) driver->SetTeamFlag(flag);
    }
}

/// For the replay. Those of the last match stand there until its master begins the next.
void Match::LogGoals() {
    if (!FootballGameController::Instance) return;
    const int red = GoalsOf(FootballTeam::Red), blue = GoalsOf(FootballTeam::Blue);
    auto& logged = FootballGameController::Instance->shownGoals;
    // Only a change is logged. In a replay GoalsOf reads these same numbers, so nothing is ever
    // logged twice there.
    if (logged[FootballTeam::Red] == red && logged[FootballTeam::Blue] == blue) return;
    auto action = std::make_shared<GoalCountAction>();
    action->Red = red;
    action->Blue = blue;
    session->Do(std::move(action));
}

// Only the master counts, so a goal that several machines see counts once. He publishes the room's
// score, then tells everybody who scored.
void Match::GotFootballGoal(const FootballGoal& goal) {
    RoomClient& client = Rooms::Client();
    if (!client.IsMaster() || session->isGameOver) return;
    // The scorer is the owner of the ball that leads, as NetworkBall::Lead and HearBall have set
    // it.
    const NetworkBall* const ball = NetworkBall::lastBallHitted.Get();
    RoomPlayer* const scorer = ball ? ball->object.Get<NetworkView>()->Owner() : nullptr;
    if (!scorer) return Debug::LogError("last hit ball is null");
    // goal.Team is the side whose goal was hit, so the other side gains. If Red leads 2 to 1 and
    // the ball lands in Blue's goal, 3 and 1 are published.
    const bool isForRed = goal.Team == FootballTeam::Blue;
    client.Publish({RoomKeys::RedTeamScore.Is(GoalsOf(FootballTeam::Red) + isForRed),
                    RoomKeys::BlueTeamScore.Is(GoalsOf(FootballTeam::Blue) + !isForRed)});
    const int goals = PlayerKeys::Score.In(scorer->properties) + (TeamOf(*scorer) != goal.Team); // not for own goals
    object.Get<NetworkView>()->Call<&Match::gotFootballGoalV2>(Receivers::All, goal.Team, scorer, goals,
                                                               client.Clock());
}

// The score is the new total, not a step, so setting it again changes nothing. The time is the
// master's clock when he counted the goal.
void Match::gotFootballGoalV2(FootballTeam team, RoomPlayer* scorer, int score, std::uint32_t time) {
    if (!IsEnabled()) return;
    if (scorer) PlayerKeys::Score.Set(scorer->properties, score);
    // Only the scorer's own machine notes the place, and not for an own goal.
    if (scorer == &Rooms::Client().Me() && MyTeam() != team && NetworkBall::MyBall)
        GameData::GoalAt(NetworkBall::MyBall->object.Position());
    // The signed difference turns a clock slightly behind the sender's into a small negative
    // number, which then counts as 0. News 250 ms old gives 0.25 seconds.
    const auto late = static_cast<std::int32_t>(Rooms::Client().Clock() - time);
    for (FootballGoal* const goal : Object::FindAll<FootballGoal>())
        if (goal->Team == team) return goal->GotFootballGoalV2(static_cast<float>(std::max(late, 0)) / 1000);
    Debug::LogError("there is no goal of that team");
}
