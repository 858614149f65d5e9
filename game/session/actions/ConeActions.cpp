/*
 * Plays the cone events of a replay in both directions: the cone moving to a new spot, a car
 * taking it, and a car's count being set. Going forward, each action keeps the state it is about
 * to change in its own members, and going back it restores from them, so a backward call relies on
 * an earlier forward one on the same object. The actions meet in the session's next cone and in
 * the car's `coneCollected`.
 */
#include "game/session/actions/ConeActions.h"

#include "game/backend/gamedata/GameData.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/ConeCamera.h"
#include "game/cars/cameras/LookAtCameras.h"
#include "game/session/Abilities.h"
#include "game/session/GameSession.h"
#include "game/session/actions/CarActions.h"
#include "game/session/hud/ConeSpreeManager.h"
#include "game/world/cones/ItemsDesc.h"
#include "game/world/cones/Pickable.h"

/// Everybody who shows the player where the cone is.
static void PointAtCone(GameSession& session) {
    if (!session.playerCar) return; // he looks on
    if (session.cameraControl) session.cameraControl->SwitchToPathLook();
    if (session.camLookAt) session.camLookAt->pos = session.playerCar;
    session.UpdateLookAtTarget();
}

void SpawnConeAction::Start(GameSession& session, bool forward) {
    if (!session.nextCone || !session.nextConePickable) return Debug::LogError("cone is null ");
    Object& cone = *session.nextCone;
    pickableObject& item = *session.nextConePickable;
    if (forward) {
        // The old place and the counter are dealt with before the check of the mode, so going back
        // finds both even when the cone wasn't moved.
        oldPlace = cone.WorldPose();
        ++session.coneSpawned;
        if (session.gameMode != GameSession::TimetrialMode && session.gameMode != GameSession::MultiplayerMode)
            return Debug::LogError("Can not spawn cone for mode ", session.choice.gameLogicType);
        cone.SetWorldPose({Pos, Quaternion::Look(Up)});
        item.SetVisible(true);
        PointAtCone(session);
        GameData::ConeSpawnedAt(Pos);
    } else {
        --session.coneSpawned;
        // When the counter falls from 1 to 0 there was no earlier cone, so this one is hidden;
        // from 2 to 1 it returns to `oldPlace`.
        if (session.coneSpawned <= 0) {
            item.SetVisible(false);
            return session.UpdateLookAtTarget();
        }
        cone.SetWorldPose(oldPlace);
    }
    if (!session.abilities->effectToShow.empty()) session.abilities->ShowEffect(session.abilities->effectToShow);
}

void CollectConeAction::Start(GameSession& session, bool forward) {
    NetworkRigidbody* const car = CarOf(session, CarId);
    if (!car) return Debug::LogError("Unable to find car ", CarId);
    if (!session.nextConePickable) return Debug::LogError("Unable to find cone ");
    if (forward) Take(session, *car);
    else GiveBack(session, *car);
}

void CollectConeAction::GiveBack(GameSession& session, NetworkRigidbody& car) const {
    session.nextConePickable->SetVisible(true);
    session.coneSpreeCount = oldSpree;
    if (session.coneSpree) session.coneSpree->Hide();
    // Only the take that found `firstBlood` unset clears it again; undoing a later one leaves it
    // alone.
    if (session.coneSpree && wasFirst) session.coneSpree->firstBlood = false;
    --car.coneCollected;
    // `oldEffect` is empty if another car took the cone or if no effect was showing; either way
    // the shown effect stays as it is.
    if (oldEffect.empty()) return;
    session.abilities->effectToShow = oldEffect;
    session.abilities->effect.ended = effectEnd;
    session.abilities->ShowEffect(oldEffect);
}

void CollectConeAction::Take(GameSession& session, NetworkRigidbody& car) {
    const Ref<pickableObject> cone = session.nextConePickable;
    oldSpree = session.coneSpreeCount;
    wasFirst = session.coneSpree && !session.coneSpree->firstBlood;
    bool withgotit = false;
    if (car.IsPlayer) {
        // Both values are copied before `EffectOff`, since `GiveBack` needs the effect as it was
        // before this take.
        oldEffect = session.abilities->effectToShow;
        effectEnd = session.abilities->effect.ended;
        session.abilities->EffectOff(TimeStart);
        withgotit = cone->IsBare() && !session.isJumping;
        const bool hasRoom = session.IsTrial(); // else ranks stand there
        if (hasRoom && !session.isJumping && ConeCamSmoothLookAtFromPos::instance)
            ConeCamSmoothLookAtFromPos::instance->TakePicture(car.object);
    }
    ItemsDesc::captureObject(*cone, car.object, withgotit);
}

void ConeCountAction::Start(GameSession& session, bool forward) {
    NetworkRigidbody* const car = CarOf(session, CarId);
    if (!car) return;
    // If a car has 3 cones and `Cones` is 5, going forward keeps 3 and sets 5; going back sets 3
    // again.
    if (forward) oldCones = car->coneCollected;
    car->coneCollected = forward ? Cones : oldCones;
}
