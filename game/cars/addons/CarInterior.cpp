#include "game/cars/addons/CarInterior.h"

#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/LookAtCameras.h"
#include "game/cars/cameras/LookAtTheTarget.h"
#include "game/cars/physics/CarControl.h"
#include "game/core/Playing.h"
#include "game/core/scene/Show.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/cameras/ChangeTarget.h"
#include "game/world/football/FootballGame.h"

static const Register<CarInterior> registerCarInterior;
static const Register<InteriorSwitch> registerInteriorSwitch;

void CarInterior::Describe(Description<CarInterior>& interior) {
    interior.Fields<&CarInterior::fine, &CarInterior::coarse, &CarInterior::coneDir>();
}

void CarInterior::ShowInterior(Eyes eyes) {
    seenBy = eyes;
    Show(fine, eyes != Eyes::Outside);
    Show(coarse, eyes != Eyes::Driver);
    if (eyes == Eyes::Outside) Show(coneDir, false);
}

void CarInterior::AddCoarse(const std::vector<Ref<Object>>& parts) {
    coarse.insert(coarse.end(), parts.begin(), parts.end());
    ShowInterior(seenBy);
}

/// What the driver is after; null when he just drives.
static Object* Goal() {
    if (ChangeTarget::instance && ChangeTarget::instance->Target) return ChangeTarget::instance->Target.Get();
    if (FootballGameController::IsMatch()) return NetworkBall::MyBall ? &NetworkBall::MyBall->object : nullptr;
    return Playing::Now().nextCone.Get();
}

void CarInterior::OnFrame() {
    if (seenBy == Eyes::Outside || !coneDir) return;
    coneDir->target = Goal();
    coneDir->object.SetActive(static_cast<bool>(coneDir->target));
}

bool InteriorSwitch::SeesDashboard() const {
    return shown && shown->SeenBy() == CarInterior::Eyes::Driver && shown->object.Get<CarControl>()->visible;
}

void InteriorSwitch::OnFrame() {
    using Eyes = CarInterior::Eyes;
    const CamFixTo* const view = object.Get<CamFixTo>();
    if (!view) return;
    const bool isDrivers = view->IsEnabled() && object.Get<CameraControl>()->IsSeen();
    const Eyes eyes = isDrivers ? Eyes::Driver : isNear ? Eyes::Near : Eyes::Outside;
    CarInterior* const car = eyes != Eyes::Outside && view->Pos ? view->Pos->GetInParents<CarInterior>() : nullptr;
    if (shown && shown.Get() != car) shown->ShowInterior(Eyes::Outside);
    if (car && car->SeenBy() != eyes) car->ShowInterior(eyes);
    shown = car;
}
