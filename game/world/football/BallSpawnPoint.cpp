/*
 * Puts one ball at this place for a whole room. Spawn checks whether play allows it and sends
 * SpawnBall to everyone with the room's clock; SpawnBall makes the ball, points
 * NetworkBall::MyBall at it and times its end by that clock. The master repeats the call for
 * newcomers with the first time, kept in since.
 */
#include "game/world/football/BallSpawnPoint.h"

#include "game/cars/input/XInput.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/GameSession.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/net/NetworkView.h"
#include "platform/net/Rooms.h"
#include "platform/ui/WorldText.h"

static const Register<BallSpawnPoint> registerBallSpawnPoint;

void BallSpawnPoint::Describe(Description<BallSpawnPoint>& place) {
    place.Fields<&BallSpawnPoint::ballTemplate, &BallSpawnPoint::destroyAfter, &BallSpawnPoint::sign>();
    place.Calls<&BallSpawnPoint::SpawnBall>();
}

void BallSpawnPoint::OnCreate() {
    Playing::begins.Listen(*this, &BallSpawnPoint::BeginAnew);
    Rooms::playerEntered.Listen(*this, &BallSpawnPoint::OnPlayerEntered);
}

/// Others go on playing with it.
void BallSpawnPoint::BeginAnew() {
    if (created && Playing::Now().gameMode != Playing::MultiplayerMode) created->DestroyNow();
}

void BallSpawnPoint::Spawn() {
    const Playing& game = Playing::Now();
    if (!game.IsGoingOn() || !game.isFreeMode || game.IsReplay) return;
    if (created) return Debug::Log(ballTemplate, " Already created.");
    // Nothing is made here: created is set in SpawnBall, for the caller as for the others.
    object.Get<NetworkView>()->Call<&BallSpawnPoint::SpawnBall>(Receivers::All, Rooms::Client().Clock());
}

/// Whoever has called for it may have left already.
void BallSpawnPoint::OnPlayerEntered(RoomPlayer& newcomer) {
    if (created && Rooms::Client().IsMaster())
        object.Get<NetworkView>()->Call<&BallSpawnPoint::SpawnBall>(newcomer, since);
}

/// Who comes later may hear of it when it has gone.
void BallSpawnPoint::SpawnBall(std::uint32_t called) {
    // The signed difference survives a wrap of the clock: called 500 ms before it and read 500 ms
    // after, the age is 1 s. A caller whose clock runs ahead gives a negative one, cut to 0.
    const float age = std::max(float(std::int32_t(Rooms::Client().Clock() - called)) / 1000, 0.0f);
    if (created || (destroyAfter >= 0 && age >= float(destroyAfter))) return;
    created = Object::Spawn(ballTemplate, object.WorldPose());
    if (!created) return;
    since = called;
    NetworkBall::MyBall = created->Get<NetworkBall>();
    NetworkBall::MyBall->ShowToOthers();
    GameSession::instance->UpdateLookAtTarget();
    // A latecomer's ball gets only the rest, 15 s if it lasts 60 and is 45 old, so it goes
    // everywhere at about the same time.
    if (destroyAfter >= 0)
        CallLater(float(destroyAfter) - age, [ball = created] {
            // Holds this ball and not the member, which may name a newer one by then.
            if (ball) ball->Destroy();
        });
}

/// The sign names a key, which neither pictures nor replays need.
void BallSpawnPoint::OnFrame() {
    if (created && Playing::Now().IsReplay) created->Destroy(); // that shows its own
    if (!sign) return;
    sign->SetEnabled(!created && !Playing::Now().IsReplay && !GuiManager::HasScreen());
    if (sign->IsEnabled())
        sign->text = Text(XInput::LabelOf(XInput::GetKeyFor("Ball")), ": ", Translations::Get("Ball"));
}
