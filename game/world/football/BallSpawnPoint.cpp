#include "game/world/football/BallSpawnPoint.h"

#include "game/cars/input/XInput.h"
#include "game/core/Playing.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "platform/ui/WorldText.h"

static const Register<BallSpawnPoint> registerBallSpawnPoint;

void BallSpawnPoint::Describe(Description<BallSpawnPoint>& place) {
    place.Fields<&BallSpawnPoint::ballTemplate, &BallSpawnPoint::destroyAfter, &BallSpawnPoint::sign>();
}

void BallSpawnPoint::Spawn() {
    if (!Playing::Now().IsGoingOn() || !Playing::Now().isFreeMode) return;
    if (created) return Debug::Log(ballTemplate, " Already created.");
    created = Object::Spawn(ballTemplate, object.WorldPose());
    if (!created) return;
    NetworkBall::MyBall = created->Get<NetworkBall>();
    if (destroyAfter >= 0)
        CallLater(float(destroyAfter), [ball = created] {
            if (ball) ball->Destroy();
        });
}

void BallSpawnPoint::OnFrame() {
    if (!sign) return;
    sign->SetEnabled(!created);
    sign->text = Text(Translations::Get("Ball"), "  ", XInput::LabelOf(XInput::GetKeyFor("Ball")));
}
