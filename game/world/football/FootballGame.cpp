/*
 * Runs football with cars: the ball's kick-off, the score cards, the goals, and the ball and score
 * that a replay shows. The controller finds the goals once in OnStart, and GoalMarker and the
 * replay code use that list. A goal is noticed by FootballGoal::OnTriggerEnter, goes through the
 * running Match if there is one, and is shown by GotFootballGoalV2, which hides the ball and later
 * calls KickOff. Replays take another way: ShowBallAt places the shared NetworkBall::MyBall, and
 * CountGoal keeps shownGoals from its path.
 */
#include "game/world/football/FootballGame.h"

#include "game/backend/gamedata/GameData.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/match/Match.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/session/SessionIntro.h"
#include "game/session/Tricks.h"
#include "game/session/actions/CarActions.h"
#include "game/world/effects/Onlookers.h"
#include "platform/audio/AudioSource.h"
#include "platform/net/Rooms.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "platform/ui/WorldText.h"

static const Register<FootballGameController> registerMatch;
static const Register<FootballGoal> registerGoal;
static const Register<GoalMarker> registerMarker;

void FootballGameController::Describe(Description<FootballGameController>& match) {
    using M = FootballGameController;
    match.Fields<&M::CenterSpawn, &M::Fence, &M::ScoreCards>();
}

bool FootballGameController::IsMatch() {
    const GameSession* const session = GameSession::instance.Get();
    return Instance && session && session->gameMode == GameSession::MultiplayerMode;
}

/// Where one is after cones, or races, it would only be in the way.
static bool WantsBall() {
    constexpr std::string_view others[] = {"time", "race", "path"};
    return !GameManager::IsFullReplay &&
           std::ranges::find(others, GameManager::choice.gameLogicType) == std::end(others);
}

void FootballGameController::OnStart() {
    GameSession::begins.Listen(*this, &FootballGameController::BeginAnew);
    goals = Object::FindAll<FootballGoal>();
    // Without a ball here MyBall isn't set, and KickOff then returns early unless something else
    // has set it.
    Object* const ball =
        CenterSpawn && WantsBall() ? Object::Spawn("SoccerBall", Pose(CenterSpawn->Position())) : nullptr;
    if (ball) NetworkBall::MyBall = ball->Get<NetworkBall>();
}

void FootballGameController::OnFrame() {
    const int red = Match::GoalsOf(FootballTeam::Red), blue = Match::GoalsOf(FootballTeam::Blue);
    for (const Ref<Object>& card : ScoreCards)
        for (WorldLabel* const label : card->GetAllInChildren<WorldLabel>()) {
            // The label's name decides both: "redTeam" shows the team's name and "redScore" its
            // goals. What doesn't start with "red" counts as blue.
            const bool isRed = label->object.name.starts_with("red");
            const int goals = isRed ? red : blue;
            label->text = label->object.name.ends_with("Team") ? Translations::Get(isRed ? "Red team" : "Blue team")
                                                               : std::to_string(goals);
        }
}

void FootballGameController::KickOff() {
    NetworkBall* const ball = NetworkBall::MyBall.Get();
    if (!ball || !CenterSpawn) return;
    // GotFootballGoalV2 has hidden it after a goal.
    ball->object.SetActive(true);
    ball->ClearHits();
    ball->object.SetWorldPose(Pose(CenterSpawn->Position()));
    RigidBody& body = *ball->object.Get<RigidBody>();
    // Moving the ball doesn't stop it; with its old speed it would roll away from the middle.
    body.SetVelocity({});
    body.SetAngularVelocity({});
}

/// Older matches had no fence: in their replays the ball rolls wherever it likes.
static bool LeavesPitch(const ActionLog& replay) {
    constexpr float halfLength = 61, halfWidth = 41; // metres
    return std::ranges::any_of(GetActions<BallStateAction>(replay), [](const auto& ball) {
        return std::abs(ball->Position.x) > halfLength || std::abs(ball->Position.z) > halfWidth;
    });
}

/// A match has its own kick-off. Who plays alone may begin again while the ball is hidden after a goal.
void FootballGameController::BeginAnew() {
    // This is static and outlives the controller, so an old place would otherwise count as the
    // start of the next replay's first step.
    shownAt = {};
    shownGoals.clear();
    for (FootballGoal* const goal : goals) goal->StopAllRoutines(); // the kick-off after a goal of the last one
    const GameSession& session = *GameSession::instance;
    // One logged place beyond the limits, such as x = 62, is enough to take the fence away for the
    // whole replay.
    if (Fence) Fence->SetActive(IsMatch() && !(session.IsReplay && LeavesPitch(session.actions)));
    if (!session.IsReplay && !Match::Running()) KickOff();
}

/// The first replays don't tell goals, but where the ball was: it lies in the goal for a while.
void FootballGameController::CountGoal(const Vector3& before, const Vector3& after, int count) {
    // Counts the crossing, not the stay: the ball must be inside after and outside before. Winding
    // back swaps the two places and passes -1, which takes off the same goal again. A log with a
    // GoalCountAction tells its goals itself, and counting here, too, would double them. The point
    // goes to the team that doesn't defend the goal.
    for (const FootballGoal* const goal : goals)
        if (IsMatch() && goal->Holds(after) && !goal->Holds(before) &&
            !GetFirstAction<GoalCountAction>(GameSession::instance->actions))
            shownGoals[goal->Team == FootballTeam::Red ? FootballTeam::Blue : FootballTeam::Red] += count;
}

void FootballGameController::ShowBallAt(const Pose& place, float interval, bool forward) {
    // Has to come before shownAt is exchanged below, as it needs the ball's last place. Forward
    // goes from there to the new place, backward the other way round.
    if (Instance && forward) Instance->CountGoal(shownAt, place.position, 1);
    else if (Instance) Instance->CountGoal(place.position, shownAt, -1);
    if (!NetworkBall::MyBall) {
        NetworkBall::MyBall = Object::Spawn("SoccerBall", place)->Get<NetworkBall>();
        GameSession::instance->UpdateLookAtTarget();
    }
    constexpr float farthest = 10; // metres that it can roll meanwhile
    Object& ball = NetworkBall::MyBall->object;
    const Vector3 way = place.position - std::exchange(shownAt, place.position);
    const auto holdsIt = [&place](const FootballGoal* goal) { return goal->Holds(place.position); };
    const bool isInGoal = Instance && std::ranges::any_of(Instance->goals, holdsIt);
    if (way != Vector3() && !isInGoal) ball.SetActive(true); // the goal hid it, and would cheer once more
    ball.SetWorldPose(place);
    // The speed carries the ball on until the next known place: 2 m in 0.5 s give 4 m/s. A way of
    // 10 m or more is a jump in the replay, after which the ball rests. The interval must be above
    // 0.
    ball.Get<RigidBody>()->SetVelocity(way.Length() < farthest ? way / interval : Vector3());
}

// ---- Where to ----

void GoalMarker::AddTo(DrawList& list) {
    const Camera* const eye = Camera::Main();
    const NetworkBall* const ball = NetworkBall::MyBall.Get();
    const FootballTeam team = FootballGameController::IsMatch() ? Match::MyTeam() : FootballTeam::None;
    if (!eye || !ball || !ball->object.IsActive() || team == FootballTeam::None) return;
    const std::vector<FootballGoal*>& goals = FootballGameController::Instance->goals;
    // The first goal that the player's own team doesn't defend.
    const auto target = std::ranges::find_if(goals, [team](const FootballGoal* goal) { return goal->Team != team; });
    if (target == goals.end()) return;

    const Vector3 foot = Horizontal(ball->object.Position());
    const Vector3 toGoal = Horizontal((*target)->object.Position()) - foot, way = toGoal.Normalized();
    static const TexturePtr plain = Texture::OneColor(Color::White);
    LooseBatch& batch = list.AddLoose(plain, object.layer);

    constexpr float first = 4, apart = 3.2f, half = 2, broad = 1.2f, overGrass = 0.07f; // metres
    // With a far goal there are five arrows, at 4, 7.2, 10.4, 13.6 and 16.8 m. With one 10 m away
    // the limit is 8.8, which leaves two; from 5.2 m on inwards there is none.
    const float last = std::min(17.0f, toGoal.Length() - broad);                        // none behind the goal
    const Vector3 side = Cross(Vector3::Up, way) * half;
    const Color color = team == FootballTeam::Red ? Color(0.85f, 0.1f, 0.06f) : Color(0.1f, 0.3f, 0.95f);
    for (float away = first; away < last; away += apart) {
        const Vector3 tip = foot + way * away + Vector3::Up * overGrass;
        // Takes aside from -1 to 1, which is 2 m to either side. The outer corners fall back by
        // 1.6 m, and that bends a straight strip into an arrowhead.
        const auto corner = [&](float aside, float ahead) {
            return LooseBatch::Corner{
                tip + side * aside + way * (ahead - std::abs(aside) * half * 0.8f), {0.5f, 0.5f}, color};
        };
        // One arm to each side, meeting in the middle.
        for (const float edge : {-1.0f, 1.0f})
            batch.AddQuad({corner(edge, 0), corner(0, 0), corner(0, broad), corner(edge, broad)});
    }
}

// ---- Goals ----

void FootballGoal::Describe(Description<FootballGoal>& goal) {
    goal.Fields<&FootballGoal::Team, &FootballGoal::disableGoalEffectAfter, &FootballGoal::sigh>();
    goal.Messages<&FootballGoal::OnGameObjectCollision>();
}

/// Cars hit posts, too, but nobody minds.
void FootballGoal::OnGameObjectCollision(Object* post) {
    constexpr float near = 4; // metres
    const NetworkBall* const ball = NetworkBall::MyBall.Get();
    // The message names only the post, so a ball close to it stands for a hit by the ball.
    if (!ball || Distance(ball->object.Position(), post->Position()) > near) return;
    Audio::PlayOnce(sigh, 1, Audio::Group::Voice);
    reactionManager::Cheer(40, 1.2f);
}

bool FootballGoal::Holds(const Vector3& ball) const {
    constexpr float radius = 1; // metres
    return object.Get<BoxCollider>()->Holds(ball, radius);
}

/// Among players only the master's ball counts.
void FootballGoal::OnTriggerEnter(Collider& other) {
    // What touches the goal may have no body, as well as no ball.
    const NetworkBall* const ball = other.Body() ? other.Body()->object.Get<NetworkBall>() : nullptr;
    Match* const match = Match::Running();
    if (!ball || ball != NetworkBall::MyBall.Get()) return;
    // Returns before lastGoalTime is set. If this player becomes master while the ball still lies
    // here, OnTriggerStay can then count it without waiting out the pause.
    if (match && !Rooms::Client().IsMaster()) return other.Body()->SetVelocity({}); // the net holds it until he sees it
    // Set before the goal is passed on, so that OnTriggerStay doesn't count the same ball again in
    // the next steps.
    lastGoalTime = Time::Now();
    // The match takes over from here; who plays alone sees the goal at once, with 0 seconds gone.
    if (match) return match->GotFootballGoal(*this);
    GameData::GoalAt(ball->object.Position());
    GotFootballGoalV2(0);
}

/// When the master was just gone, nobody has counted it.
void FootballGoal::OnTriggerStay(Collider& other) {
    constexpr double pause = 25; // seconds
    const bool counts = !Match::Running() || Rooms::Client().IsMaster();
    // A counted goal blocks this one for 25 s, well beyond the 5 s that the joy lasts by default.
    if (counts && Time::Now() >= lastGoalTime + pause) OnTriggerEnter(other);
}

void FootballGoal::GotFootballGoalV2(float ago) {
    if (NetworkBall::MyBall) {
        Object& ball = NetworkBall::MyBall->object;
        // On this machine the ball may be elsewhere when news of the goal arrives.
        if (!Holds(ball.Position())) ball.SetWorldPose(object.WorldPose()); // or no replay would see it come in
        ball.SetActive(false);
    }
    if (AudioSource* const crowd = object.Get<AudioSource>()) crowd->Play();
    Object::Spawn("effects/Goal", Pose(object.Position()));
    reactionManager::Cheer(100, disableGoalEffectAfter - ago);
    Tricks::instance->ShowStyleGuiForGoal();
    // News that comes late shortens the wait: of 5 s, 3 remain after 2, and 0.01 after 7. A
    // negative ago can't stretch it beyond the full time. disableGoalEffectAfter must be at least
    // 0.01, as std::clamp needs its limits in order.
    CallLater(std::clamp(disableGoalEffectAfter - ago, 0.01f, disableGoalEffectAfter), [this] {
        const GameSession& session = *GameSession::instance;
        if (session.isGameOver || session.IsReplay) return; // a replay knows where the ball is
        FootballGameController::Instance->KickOff();
        // Asked anew, as the match may have ended during the wait. Who plays alone gets the ball
        // back, but no new place for the car and no sign to go.
        Match* const match = Match::Running();
        if (!match) return;
        match->SetFootballCarPos();
        StartRoutine(ShowGo());
    });
}

Routine FootballGoal::ShowGo() {
    // Without an intro there are no counters to show.
    if (!SessionIntro::Instance) co_return;
    SessionIntro::Instance->ShowCounterGo();
    co_await Seconds(1);
    SessionIntro::Instance->HideCounters();
}
