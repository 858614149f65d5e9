#include "game/world/football/FootballGame.h"

#include "game/multiplayer/match/MatchController.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/GameSession.h"
#include "platform/audio/AudioSource.h"
#include "platform/net/Rooms.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"

static const Register<FootballGameController> registerMatch;
static const Register<FootballGoal> registerGoal;

void FootballGameController::Describe(Description<FootballGameController>& match) {
    match.Fields<&FootballGameController::CenterSpawn>();
}

void FootballGameController::OnStart() {
    Object* const ball = CenterSpawn ? Object::Spawn("SoccerBall", Pose(CenterSpawn->Position())) : nullptr;
    if (ball) NetworkBall::MyBall = ball->Get<NetworkBall>();
}

void FootballGameController::KickOff() {
    NetworkBall* const ball = NetworkBall::MyBall.Get();
    if (!ball || !CenterSpawn) return;
    ball->object.SetActive(true);
    ball->ClearHits();
    ball->object.SetWorldPose(Pose(CenterSpawn->Position()));
    RigidBody& body = *ball->object.Get<RigidBody>();
    body.SetVelocity({});
    body.SetAngularVelocity({});
}

void FootballGoal::Describe(Description<FootballGoal>& goal) {
    goal.Fields<&FootballGoal::Team, &FootballGoal::disableGoalEffectAfter>();
}

/// Among players only the master's ball counts.
void FootballGoal::OnTriggerEnter(Collider& other) {
    const NetworkBall* const ball = other.Body() ? other.Body()->object.Get<NetworkBall>() : nullptr;
    if (!ball || ball != NetworkBall::MyBall.Get()) return;
    if (InitializeMultiplayerTimeTrialMode* const match = InitializeMultiplayerTimeTrialMode::Running())
        return match->GotFootballGoal(*this);
    GotFootballGoalV2(0);
}

void FootballGoal::GotFootballGoalV2(float ago) {
    if (NetworkBall::MyBall) NetworkBall::MyBall->object.SetActive(false);
    if (AudioSource* const crowd = object.Get<AudioSource>()) crowd->Play();
    Object::Spawn("effects/ConeMultiTaken", Pose(object.Position()));
    GameSession::instance->ShowStyleGuiForGoal();
    CallLater(std::clamp(disableGoalEffectAfter - ago, 0.01f, disableGoalEffectAfter), [] {
        FootballGameController::Instance->KickOff();
        if (const auto match = InitializeMultiplayerTimeTrialMode::Running()) match->SetFootballCarPos();
    });
}
