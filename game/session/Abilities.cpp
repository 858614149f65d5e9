#include "game/session/Abilities.h"

#include "game/cars/addons/AxleSupport.h"
#include "game/cars/addons/CarHorn.h"
#include "game/cars/addons/CarSmoke.h"
#include "game/cars/addons/CarVanish.h"
#include "game/cars/addons/Turbo.h"
#include "game/cars/cameras/BoostCamera.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/physics/CarPhysicsController.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/match/Match.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/actions/AbilityActions.h"
#include "game/session/actions/SessionActions.h"
#include "game/session/hud/ProgressButton.h"
#include "game/world/breaking/ShatterScreen.h"
#include "game/world/climbs/TimedClimb.h"
#include "game/world/cones/Pickable.h"
#include "game/world/gates/PortalSpawner.h"
#include "game/world/level/SupplyPlace.h"

static const Register<Abilities> registerAbilities;

void Abilities::Describe(Description<Abilities>& abilities) {
    using A = Abilities;
    abilities.Fields<&A::nosButton, &A::smokeButton, &A::effectsButton, &A::slowmoButton, &A::launchButton,
                     &A::sirenButton, &A::vanishButton, &A::axleButton, &A::supplyButton, &A::portalButton>();
    abilities
        .Messages<&A::SlowButtonClicked, &A::NosButtonClicked, &A::SmokeButtonClicked, &A::EffectButtonClicked,
                  &A::SupplyButtonClicked, &A::TogglePortal, &A::LaunchPress, &A::LaunchRelease, &A::ToggleSiren,
                  &A::ToggleVanish, &A::ToggleAxle, &A::AddNos, &A::AddSmoke, &A::AddEffect, &A::disableSmokeButton>();
}

void Abilities::BeginAnew() {
    if (effectIns) effectIns->Destroy();
    if (supplyCrate) supplyCrate->Destroy();
    SupplySpawnPoint::TakeBack();
    static_cast<AbilityState&>(*this) = {};
    if (isSlowMo) toggleSlowMo();
}

void Abilities::Keep() {
    KeepNos();
    KeepSmoke();
    KeepEffect();
    KeepSupplies();
    KeepPortals();
    KeepSwitches();
}

void Abilities::Fill(const SessionInitializeAction& start) {
    nos.available = start.AvailableNos;
    smoke.available = start.AvailableSmoke;
    effect.available = start.AvailableEffect;
    effectToUse = start.EffectToUse;
    lastSupplyUseTime = start.LastSupplyUseTime;
    if (!smokeButton || !smokeButton->bar) return;
    smokeButton->bar->colors = CarSmoke::PlayersColors();
    std::ranges::reverse(smokeButton->bar->colors);
}

// ---- Each button ----

template <class Action>
void Abilities::Use(Action action) {
    if constexpr (requires { action.CarId; })
        if (session->rigidPlayer) action.CarId = session->rigidPlayer->sessionId;
    session->Do(std::make_shared<Action>(std::move(action)));
}

void Abilities::NosButtonClicked() { Use(NosButtonAction()); }
void Abilities::EffectButtonClicked() { Use(EffectButtonAction()); }
void Abilities::SlowButtonClicked() { Use(SlowButtonAction()); }
void Abilities::SupplyButtonClicked() { Use(SupplyButtonAction()); }
void Abilities::TogglePortal() { Use(PortalButtonAction()); }
void Abilities::ToggleSiren() { Use(SirenButtonAction()); }
void Abilities::ToggleVanish() { Use(VanishButtonAction()); }
void Abilities::ToggleAxle() { Use(AxleButtonAction()); }

void Abilities::SmokeButtonClicked() {
    SmokeButtonAction action;
    action.Colors = CarSmoke::PlayersColors();
    Use(std::move(action));
}

// ---- Supplies ----

/// Seconds until the next ones. Somebody may have set the clock back since.
static std::int64_t SupplyWait(const Abilities& abilities) {
    const std::int64_t passed = (NetworkLobby::NowMillSecs() - abilities.lastSupplyUseTime) / 1000;
    return passed < 0 ? 0 : std::max(Abilities::supplyRefillTime - passed, std::int64_t(0));
}

float Abilities::SupplyShare() const {
    const std::int64_t wait = SupplyWait(*this);
    return wait == 0 ? 1 : 1 - float(wait) / float(supplyRefillTime);
}

std::string Abilities::SupplyTimeLeft() const {
    const std::int64_t wait = SupplyWait(*this);
    return Text(wait / 3600, ":", wait / 60 % 60, ":", wait % 60);
}

void Abilities::KeepSupplies() {
    if (!supplyButton) return;
    supplyButton->object.SetActive(session->isFreeMode && !session->IsReplay);
    const float share = SupplyShare();
    supplyButton->Show(supplyCrate ? 0 : share, bool(supplyCrate), share == 1, 1);
    if (!supplyButton->label) return;
    supplyButton->SetLabel(SupplyTimeLeft());
    supplyButton->label->object.Parent()->SetActive(share < 1);
}

// ---- Gates ----

/// Not on ways with a start and an end, which gates would cut short.
bool Abilities::HasPortals() const {
    return PortalSpawner::instance && session->playerCar && session->playerCar->Get<PortalSupport>() &&
           !TimedClimb::IsOn() && (session->isFreeMode || session->gameMode == GameSession::TimetrialMode);
}

/// In trials they lead to the cone. Without a pause a round would never end.
float Abilities::PortalShare() const {
    constexpr float pause = 30; // seconds
    return session->isFreeMode ? 1 : Clamp01((session->CurrentTime - gateOpened) / pause);
}

void Abilities::KeepPortals() {
    if (!portalButton) return;
    const bool isOpen = PortalSpawner::instance && PortalSpawner::instance->portalEnterScript;
    portalButton->object.SetActive(HasPortals() && !session->IsReplay && !NetworkLobby::IsMultiplayer());
    portalButton->Show(isOpen ? 0 : PortalShare(), isOpen, !isOpen && PortalShare() == 1, 1);
}

// ---- Launches ----

void Abilities::LaunchPress() { HoldForLaunch(true); }
void Abilities::LaunchRelease() { HoldForLaunch(false); }

void Abilities::HoldForLaunch(bool isHeld) {
    LaunchButtonAction action;
    action.Pressed = isHeld;
    Use(std::move(action));
    if (const auto match = Match::Running()) match->ShowLaunch(isHeld);
}

void Abilities::checkForLaunchControl() {
    constexpr float atRest = 1, patience = 1; // m/s, seconds
    if (!launchButton || (session->isFreeMode && !session->carControl)) return;
    const bool isStanding = session->isFreeMode && session->carControl->Speed() < atRest;
    elapsedLaunch = isStanding ? elapsedLaunch + Time::Delta() : 0;
    const bool isWanted = elapsedLaunch >= patience || (session->isFreeMode && launchPressed);
    if (isWanted != launchButton->object.IsActiveItself()) launchButton->object.SetActive(isWanted);
}

// ---- What shows or feels a supply does so here, in the game as in a replay ----

void Abilities::KeepNos() {
    const float now = session->CurrentTime, share = nos.Share(now);
    const bool burns = nos.IsInUse(now) && !session->isGameOver;
    if (burns != nosIsUse) NosOff(!burns);
    if (nosButton) nosButton->Show(share, burns, nos.IsReady(now), nos.Left());
    if (share == 1) return;
    if (BoostCamera::instance) BoostCamera::instance->Boost(1 - share);
    Turbo* const turbo = session->playerCar ? session->playerCar->Get<Turbo>() : nullptr;
    if (turbo) turbo->SetHeat(burns ? 1 : 1 - share);
}

void Abilities::NosOff(bool forward) {
    using State = CarPhysicsController::CarPhysicsState;
    nosIsUse = !forward;
    if (BoostCamera::instance) BoostCamera::instance->Boost(0);
    if (!session->playerCar) return;
    session->playerCar->Send("ChangeState", nosIsUse ? State::Noose : State::Normal);
    session->playerCar->Send("applyBoost", nosIsUse);
}

void Abilities::KeepSmoke() {
    const float now = session->CurrentTime;
    const bool isReady = smoke.IsReady(now);
    if (smokeButton)
        smokeButton->Show(smoke.Share(now), smoke.IsInUse(now), isReady && !smokeButtonDisabled, smoke.Left());
    CarSmoke* const tyres = session->IsReplay && session->playerCar ? session->playerCar->Get<CarSmoke>() : nullptr;
    if (!tyres) return; // a driver's smokes by itself
    if (isReady) tyres->Stop();
    else tyres->ShowAt(now - smoke.used, smoke.empties);
}

void Abilities::KeepEffect() {
    if (!effectsButton) return;
    const float now = session->CurrentTime;
    const bool isLast = effect.Left() <= 0; // which leaves nothing to wait for
    effectsButton->Show(isLast ? 0 : effect.Share(now), effect.IsInUse(now), isLast || effect.IsReady(now),
                        effect.Left());
}

void Abilities::KeepSwitches() {
    if (!session->carControl) return;
    Show(sirenButton, session->carControl->sirenOn ? &ProgressButton::InUse : &ProgressButton::NotInUse);
    Show(vanishButton, session->carControl->visible ? &ProgressButton::InUse : &ProgressButton::NotInUse);
}

void Abilities::toggleSlowMo() {
    slowTimeScale = 0;
    isSlowMo = !isSlowMo;
}

void Abilities::doBoost(bool on) {
    if (session->playerCar) session->playerCar->Send("applyBoost", on);
    if (RelayGUIInput* const relay = object.Get<RelayGUIInput>()) relay->doAccelerate(on);
}

// ---- The effect that the player has chosen for a cone ----

void Abilities::ShowEffect(const std::string& effect) {
    if (!session->nextCone) return;
    const Object* const effects = Object::Find("preloadedEffect");
    if (!effects) return Debug::LogError("Can not find preloadedEffect object");
    if (!effects->FindChild(effect)) return Debug::LogError("Can not find effect object : + ", effect);
    if (effectIns) effectIns->Destroy();
    effectIns = Object::Spawn("effects/" + effect, Pose(session->nextCone->Position()));
    if (session->nextConePickable && effectIns)
        session->nextConePickable->shatterEffect = effectIns->Get<ShatterScreen>();
}

void Abilities::EffectOff(float now) {
    ShatterScreen* const shell = effectIns ? effectIns->Get<ShatterScreen>() : nullptr;
    if (shell && session->isJumping) effectIns->Destroy();
    else if (shell) {
        shell->OnCarHit(session->playerCar.Get(), session->rigidPlayer.Get());
        if (BoostCamera::instance) BoostCamera::instance->_ShakeCam(true);
    }
    if (effect.IsInUse(now)) effect.ended = now;
    effectToShow.clear(); // the next cone stands there without one
}

void Abilities::checkButtons() {
    const AxleSupport* const axles = session->playerCar->Get<AxleSupport>();
    const bool isNew = axleButton && !axleButton->IsActiveItself(); // not the same car once more
    if (axleButton) axleButton->SetActive(axles);
    if (axles && isNew) ToggleAxle();
    if (sirenButton) sirenButton->object.SetActive(session->playerCar->Get<PoliceSiren>());
    if (vanishButton) vanishButton->object.SetActive(session->playerCar->Get<CarVanish>());
}
