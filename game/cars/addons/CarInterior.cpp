#include "game/cars/addons/CarInterior.h"

#include "game/cars/cameras/LookAtCameras.h"
#include "game/cars/cameras/LookAtTheTarget.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/GameSession.h"
#include "game/session/cameras/ChangeTarget.h"
#include "game/world/football/FootballGame.h"

static const Register<CarInterior> registerCarInterior;
static const Register<InteriorSwitch> registerInteriorSwitch;

void CarInterior::Describe(Description<CarInterior>& interior) {
    interior.Fields<&CarInterior::fine, &CarInterior::coarse, &CarInterior::coneDir>();
}

void CarInterior::ShowInterior(bool show) {
    isShown = show;
    for (const Ref<Object>& part : fine)
        if (part) part->SetActive(show);
    for (const Ref<Object>& part : coarse)
        if (part) part->SetActive(!show);
    if (!show && coneDir) coneDir->object.SetActive(false);
}

/// What the driver is after; null when he just drives.
static Object* Goal() {
    if (ChangeTarget::instance && ChangeTarget::instance->Target) return ChangeTarget::instance->Target.Get();
    if (FootballGameController::Instance) return NetworkBall::MyBall ? &NetworkBall::MyBall->object : nullptr;
    return GameSession::instance ? GameSession::instance->nextCone.Get() : nullptr;
}

void CarInterior::OnFrame() {
    if (!isShown || !coneDir) return;
    coneDir->target = Goal();
    coneDir->object.SetActive(static_cast<bool>(coneDir->target));
}

void InteriorSwitch::OnFrame() {
    const CamFixTo* const eyes = object.Get<CamFixTo>();
    if (!eyes) return;
    const bool isInside = (isNear || eyes->IsEnabled()) && eyes->Pos;
    CarInterior* const car = isInside ? eyes->Pos->GetInParents<CarInterior>() : nullptr;
    if (car == shown.Get()) return;
    if (shown) shown->ShowInterior(false);
    if (car) car->ShowInterior(true);
    shown = car;
}
