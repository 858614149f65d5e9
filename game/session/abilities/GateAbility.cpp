#include "game/session/abilities/GateAbility.h"

#include "game/multiplayer/NetworkLobby.h"
#include "game/session/GameSession.h"
#include "game/session/hud/ProgressButton.h"
#include "game/world/climbs/TimedClimb.h"
#include "game/world/gates/PortalSpawner.h"

static const Register<GateAbility> registerGateAbility;

void GateAbility::Describe(Description<GateAbility>& ability) {
    ability.Base<Ability>();
    ability.Messages<&GateAbility::TogglePortal>();
}

void GateAbility::OnCreate() { Playing::begins.Listen(*this, &GateAbility::BeginAnew); }

void GateAbility::TogglePortal() { Use<PortalButtonAction>(); }

/// Not on ways with a start and an end, which gates would cut short.
bool GateAbility::HasPortals() const {
    const Playing& game = Playing::Now();
    return PortalSpawner::instance && game.playerCar && game.playerCar->Get<PortalSupport>() && !TimedClimb::IsOn() &&
           (game.isFreeMode || game.gameMode == Playing::TimetrialMode);
}

/// In trials they lead to the cone. Without a pause a round would never end.
float GateAbility::PortalShare() const {
    constexpr float pause = 30; // seconds
    return Playing::Now().isFreeMode ? 1 : Clamp01((Playing::Now().CurrentTime - gateOpened) / pause);
}

bool GateAbility::IsThere() const { return HasPortals() && !Playing::Now().IsReplay && !NetworkLobby::IsMultiplayer(); }

void GateAbility::ShowOn(ProgressButton& button) const {
    const bool isOpen = bool(PortalSpawner::instance->portalEnterScript);
    const float share = PortalShare();
    button.Show(isOpen ? 0 : share, isOpen, !isOpen && share == 1, 1);
}

// ---- In the log ----

bool PortalButtonAction::IsAllowed(const GameSession& session) const {
    const GateAbility& gates = session.object.GetOrAdd<GateAbility>();
    return session.IsGoingOn() && gates.HasPortals() && gates.PortalShare() == 1 &&
           !PortalSpawner::instance->portalEnterScript;
}

Routine PortalButtonAction::Apply(GameSession& session) {
    Start(session, true);
    TimeEnd = Never;
    co_await Until([gate = PortalSpawner::instance->portalEnterScript] { return !gate; });
    TimeEnd = session.CurrentTime;
}

void PortalButtonAction::Start(GameSession& session, bool forward) {
    if (!PortalSpawner::instance) return;
    if (forward) session.object.GetOrAdd<GateAbility>().gateOpened = TimeStart;
    if (forward) PortalSpawner::instance->InsertPortal(session, CarId, TimeStart);
    else PortalSpawner::instance->DeletePortal();
}
