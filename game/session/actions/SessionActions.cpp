#include "game/session/actions/SessionActions.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/cameras/CameraControl.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/core/scene/Show.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/Abilities.h"
#include "game/session/GameSession.h"
#include "game/session/SessionIntro.h"
#include "game/session/Tricks.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/cameras/Director.h"
#include "game/session/hud/ConeSpreeManager.h"
#include "game/session/replay/ReplayControls.h"
#include "game/world/cones/Pickable.h"
#include "game/world/race/RacingSystem.h"
#include "platform/base/Debug.h"
#include "platform/ui/UILabel.h"

// ---- The beginning ----

Routine SessionInitializeAction::Apply(GameSession& session) {
    co_await NextFrame();
    Start(session, true);
}

void SessionInitializeAction::Start(GameSession& session, bool forward) {
    if (forward) return session.Initialize(*this);
    if (session.rigidPlayer) session.rigidPlayer->Reset(false);
    session.Reset();
}

void SessionStartAction::Start(GameSession& session, bool forward) {
    if (!forward) {
        for (const Ref<NetworkRigidbody>& car : session.cars)
            if (car) car->Reset(true);
        return;
    }
    if (SessionIntro::Instance) SessionIntro::Instance->StopFlyBy();
    session.ShowGUI();
    if (!session.IsReplay) return;
    session.startGame(); // its clock shows the countdown, and when the first cone appears
    session.gameStarted = true;
    if (!ReplayGUI::instance) Object::Spawn("replay/ReplayGUI");
}

// ---- The clock ----

void SetTimeAction::Start(GameSession& session, bool forward) {
    if (forward) oldGameTime = session.gameTime;
    session.gameTime = forward ? GameTime : oldGameTime;
}

// ---- Fines ----

/// On the grid the wheels may still feel where the last race ended.
bool RaceFineAction::IsAllowed(const GameSession& session) const { return session.IsGoingOn(); }

void RaceFineAction::Start(GameSession& /*session*/, bool forward) {
    RacingSystem* const race = RacingSystem::Current();
    if (race && Offence >= 0 && std::size_t(Offence) < race->fines.size())
        race->fines[std::size_t(Offence)] += forward ? 1 : -1;
}

// ---- The end ----

static void ShowEnd(const GameSession& session, bool visible) {
    Show(session.gameOverLabel, visible);
    Show(session.restartSingle, visible);
    if (session.nextConePickable) session.nextConePickable->SetVisible(!visible);
}

void ShowGameOverAction::Start(GameSession& session, bool forward) {
    if (!forward) {
        session.isGameOver = false;
        session.ShowGUI();
        ShowEnd(session, false);
        if (session.cameraControl) session.cameraControl->Show(oldView);
        return;
    }
    if (Director::IsVisible) Director::instance->Leave();
    if (RelayGUIInput::instance) RelayGUIInput::instance->LandDrone();
    if (session.cameraControl) oldView = session.cameraControl->m_currCamera;
    session.isGameOver = true;
    Tricks::instance->Hide();                         // the ranking takes their place
    if (session.coneSpree) session.coneSpree->Hide(); // and the result that of the cheers
    if (const auto clock = GetFirstAction<SetTimeAction>(session.actions)) {
        if (!Match::Running()) // which has gone on while this machine hung
            session.totalTime = TimeStart - clock->TimeStart;
        session.totalTime = std::round(session.totalTime); // others hear of both a moment late
    }
    session.abilities->NosOff(true);
    session.HideGUI();
    if (session.rigidPlayer) session.RegisterStats();
    if (session.gameMode == GameSession::FreeMode)
        return Debug::LogError("unknown gamelogic type ", session.choice.gameLogicType);
    if (!session.abilities->isSlowMo) session.abilities->SlowButtonClicked();
    ShowEnd(session, true);
    Debug::Log("Game Over!");
    if (session.cameraControl) session.cameraControl->SwitchToEndCam(session.playerCar.Get());
    if (const auto match = Match::Running()) match->End();
}
