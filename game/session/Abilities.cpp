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
#include "game/multiplayer/match/MatchController.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/actions/AbilityActions.h"
#include "game/session/hud/ProgressButton.h"
#include "game/world/breaking/ShatterScreen.h"
#include "game/world/climbs/TimedClimb.h"
#include "game/world/cones/Pickable.h"
#include "game/world/gates/PortalSpawner.h"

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

template <class Action>
static std::shared_ptr<Action> Lasting(const GameSession& session, float seconds) {
    auto action = std::make_shared<Action>();
    action->TimeEnd = session.CurrentTime + seconds;
    return action;
}

// ---- With a supply that runs out ----

void Abilities::NosButtonClicked() { session->Do(Lasting<NosButtonAction>(*session, nos.empties + nos.fills)); }

void Abilities::SmokeButtonClicked() {
    auto action = Lasting<SmokeButtonAction>(*session, smoke.empties + smoke.fills);
    action->Colors = CarSmoke::PlayersColors();
    action->CarId = session->rigidPlayer ? session->rigidPlayer->sessionId : 0;
    session->Do(std::move(action));
}

void Abilities::EffectButtonClicked() {
    session->Do(Lasting<EffectButtonAction>(*session, effect.empties + effect.fills));
}

// ---- Without one ----

void Abilities::SlowButtonClicked() { session->Do(Lasting<SlowButtonAction>(*session, 2 * SlowButtonAction::Seconds)); }

void Abilities::toggleSlowMo() {
    slowTimeScale = 0;
    isSlowMo = !isSlowMo;
}

/// An action of the player's own car.
template <class Action>
static std::shared_ptr<Action> OfPlayer(const GameSession& session) {
    auto action = std::make_shared<Action>();
    action->CarId = session.rigidPlayer ? session.rigidPlayer->sessionId : 0;
    return action;
}

void Abilities::ToggleSiren() { session->Do(OfPlayer<SirenButtonAction>(*session)); }
void Abilities::ToggleVanish() { session->Do(OfPlayer<VanishButtonAction>(*session)); }
void Abilities::ToggleAxle() { session->Do(OfPlayer<AxleButtonAction>(*session)); }

// ---- Supplies ----

void Abilities::SupplyButtonClicked() { session->Do(OfPlayer<SupplyButtonAction>(*session)); }

/// Somebody may have set the clock back since.
float Abilities::SupplyShare() const {
    const float seconds = float(NetworkLobby::NowMillSecs() - lastSupplyUseTime) / 1000;
    return seconds < 0 || seconds >= float(supplyRefillTime) ? 1 : seconds / float(supplyRefillTime);
}

void Abilities::KeepSupplies() {
    if (!supplyButton) return;
    supplyButton->object.SetActive(session->isFreeMode && !session->IsReplay);
    const float share = SupplyShare();
    supplyButton->Show(supplyCrate ? 0 : share, bool(supplyCrate), share == 1, 1);
}

void Abilities::TakeSupplies(const Vector3& place) {
    for (const GameData::Item item : supplies) TakeItem(place, item);
    if (RelayGUIInput* const relay = object.Get<RelayGUIInput>()) relay->StartRoutine(relay->ShowAdd10NosEffect());
}

// ---- Gates ----

void Abilities::TogglePortal() { session->Do(OfPlayer<PortalButtonAction>(*session)); }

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

static void Launch(GameSession& session, bool isHeld) {
    auto action = OfPlayer<LaunchButtonAction>(session);
    action->Pressed = isHeld;
    session.Do(std::move(action));
    if (const auto match = InitializeMultiplayerTimeTrialMode::Running()) match->ShowLaunch(isHeld);
}

void Abilities::LaunchPress() { Launch(*session, true); }
void Abilities::LaunchRelease() { Launch(*session, false); }

void Abilities::checkForLaunchControl() {
    constexpr float atRest = 1, patience = 1; // m/s, seconds
    if (!launchButton || (session->isFreeMode && !session->carControl)) return;
    const bool isStanding = session->isFreeMode && session->carControl->Speed() < atRest;
    elapsedLaunch = isStanding ? elapsedLaunch + Time::Delta() : 0;
    const bool isWanted = elapsedLaunch >= patience || (session->isFreeMode && launchPressed);
    if (isWanted != launchButton->object.IsActiveItself()) launchButton->object.SetActive(isWanted);
}

// ---- What shows or feels a tank does so here, in the game as in a replay ----

void Abilities::KeepNos() {
    const bool burns = nos.IsInUse(session->CurrentTime) && !session->isGameOver;
    if (burns != nosIsUse) NosOff(!burns);
    const float share = nos.Share(session->CurrentTime);
    if (nosButton) nosButton->Show(share, burns, nos.IsReady(session->CurrentTime), availableNos - consumedNos);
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
    const bool isReady = smoke.IsReady(session->CurrentTime) && !smokeButtonDisabled;
    if (smokeButton)
        smokeButton->Show(smoke.Share(session->CurrentTime), smoke.IsInUse(session->CurrentTime), isReady,
                          availableSmoke - consumedSmoke);
    CarSmoke* const tyres = session->IsReplay && session->playerCar ? session->playerCar->Get<CarSmoke>() : nullptr;
    if (!tyres) return; // a driver's smokes by itself
    if (smoke.IsReady(session->CurrentTime)) tyres->Stop();
    else tyres->ShowAt(session->CurrentTime - smoke.used, smoke.empties);
}

void Abilities::KeepEffect() {
    const int left = availableEffect - consumedEffect;
    const bool isReady = effect.IsReady(session->CurrentTime) || left <= 0; // the last one leaves nothing to wait for
    if (effectsButton)
        effectsButton->Show(left > 0 ? effect.Share(session->CurrentTime) : 0, effect.IsInUse(session->CurrentTime),
                            isReady, left);
}

void Abilities::KeepSwitches() {
    if (!session->carControl) return;
    Show(sirenButton, session->carControl->sirenOn ? &ProgressButton::InUse : &ProgressButton::NotInUse);
    Show(vanishButton, session->carControl->visible ? &ProgressButton::InUse : &ProgressButton::NotInUse);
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

// ---- Buttons ----

void Abilities::TakeItem(const Vector3& place, GameData::Item item) {
    constexpr int uses = 10;
    GameData::ItemCollectedAt(place, item);
    if (item == GameData::Item::Nos) AddNos(uses);
    if (item == GameData::Item::Smoke) AddSmoke(uses);
    if (item == GameData::Item::Effect) AddEffect(uses);
}

void Abilities::AddNos(int count) { availableNos += count; }
void Abilities::AddSmoke(int count) { availableSmoke += count; }
void Abilities::AddEffect(int count) { availableEffect += count; }

void Abilities::disableSmokeButton() { smokeButtonDisabled = true; }

void Abilities::InitButtons() {
    if (!smokeButton || !smokeButton->bar) return;
    smokeButton->bar->colors = CarSmoke::PlayersColors();
    std::ranges::reverse(smokeButton->bar->colors);
}

void Abilities::checkButtons() {
    const AxleSupport* const axles = session->playerCar->Get<AxleSupport>();
    const bool isNew = axleButton && !axleButton->IsActiveItself(); // not the same car once more
    if (axleButton) axleButton->SetActive(axles);
    if (axles && isNew) ToggleAxle();
    if (sirenButton) sirenButton->object.SetActive(session->playerCar->Get<PoliceSiren>());
    if (vanishButton) vanishButton->object.SetActive(session->playerCar->Get<CarVanish>());
}
