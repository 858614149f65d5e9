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

void BallSpawnPoint::Spawn() {
    const Playing& game = Playing::Now();
    if (!game.IsGoingOn() || !game.isFreeMode || game.IsReplay) return;
    if (created) return Debug::Log(ballTemplate, " Already created.");
    object.Get<NetworkView>()->Call<&BallSpawnPoint::SpawnBall>(Receivers::AllBuffered, Rooms::Client().Clock());
}

/// Who comes later hears of it, too, perhaps when it has gone.
void BallSpawnPoint::SpawnBall(std::uint32_t called) {
    const float age = std::max(float(std::int32_t(Rooms::Client().Clock() - called)) / 1000, 0.0f);
    if (created || (destroyAfter >= 0 && age >= float(destroyAfter))) return;
    created = Object::Spawn(ballTemplate, object.WorldPose());
    if (!created) return;
    NetworkBall::MyBall = created->Get<NetworkBall>();
    NetworkBall::MyBall->ShowToOthers();
    GameSession::instance->UpdateLookAtTarget();
    if (destroyAfter >= 0)
        CallLater(float(destroyAfter) - age, [ball = created] {
            if (ball) ball->Destroy();
        });
}

/// The sign names a key, which neither pictures nor replays need.
void BallSpawnPoint::OnFrame() {
    if (created && Playing::Now().IsReplay) created->Destroy(); // that shows its own
    if (!sign) return;
    sign->SetEnabled(!created && !Playing::Now().IsReplay && !GuiManager::HasScreen());
    if (sign->IsEnabled())
        sign->text = Text(Translations::Get("Ball"), "  ", XInput::LabelOf(XInput::GetKeyFor("Ball")));
}
