#include "game/session/Abilities.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/addons/CarSmoke.h"
#include "game/cars/addons/RizidBehaviour.h"
#include "game/cars/addons/Turbo.h"
#include "game/cars/cameras/BoostCamera.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/physics/CarPhysicsController.h"
#include "game/cars/physics/CarTyrePuncher.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/GameSession.h"
#include "game/session/actions/AbilityActions.h"
#include "game/session/actions/SessionActions.h"
#include "game/session/hud/ProgressButton.h"
#include "game/world/breaking/ShatterScreen.h"
#include "game/world/cones/Pickable.h"

static const Register<Abilities> registerAbilities;

void Abilities::Describe(Description<Abilities>& abilities) {
    using A = Abilities;
    abilities.Fields<&A::nosButton, &A::smokeButton, &A::effectsButton, &A::slowmoButton, &A::launchButton>();
    abilities.Messages<&A::SlowButtonClicked, &A::NosButtonClicked, &A::SmokeButtonClicked, &A::EffectButtonClicked,
                       &A::LaunchPress, &A::LaunchRelease, &A::AddNos, &A::AddSmoke, &A::AddEffect>();
}

void Abilities::BeginAnew() {
    if (effectIns) effectIns->Destroy();
    LeaveCar();            // it may be the next game's, too
    launchPressed = false; // also in a replay, which has other cars
    if (launchButton) launchButton->object.SetActive(false);
    static_cast<AbilityState&>(*this) = {};
    if (isSlowMo) toggleSlowMo();
}

void Abilities::Keep() {
    KeepNos();
    KeepSmoke();
    KeepEffect();
    KeepSlowMotion();
}

void Abilities::Fill(const SessionInitializeAction& start) {
    nos.available = start.AvailableNos;
    smoke.available = start.AvailableSmoke;
    effect.available = start.AvailableEffect;
    effectToUse = start.EffectToUse;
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

void Abilities::SmokeButtonClicked() {
    SmokeButtonAction action;
    action.Colors = CarSmoke::PlayersColors();
    Use(std::move(action));
}

// ---- Launches ----

void Abilities::LaunchPress() { HoldForLaunch(true); }
void Abilities::LaunchRelease() { HoldForLaunch(false); }

/// The next one burns what is left of the nitrous oxide.
void Abilities::LeaveCar() {
    if (launchPressed) LaunchRelease();
    if (nosIsUse) NosOff(true);
}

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
    if (BoostCamera::instance) BoostCamera::instance->Boost(1 - share);
    if (share == 1) return;
    Turbo* const turbo = session->playerCar ? session->playerCar->Get<Turbo>() : nullptr;
    if (turbo) turbo->SetHeat(burns ? 1 : 1 - share);
}

void Abilities::NosOff(bool forward) {
    using State = CarPhysicsController::CarPhysicsState;
    nosIsUse = !forward;
    if (!session->playerCar) return;
    session->playerCar->Send("ChangeState", nosIsUse ? State::Noose : State::Normal);
    session->playerCar->Send("applyBoost", nosIsUse || isBoosted);
}

bool Abilities::HasTyres() const {
    const CarTyrePuncher* const tyres = session->playerCar ? session->playerCar->Get<CarTyrePuncher>() : nullptr;
    return !tyres || tyres->CanSmoke();
}

void Abilities::KeepSmoke() {
    const float now = session->CurrentTime;
    const bool isReady = smoke.IsReady(now);
    if (smokeButton) smokeButton->Show(smoke.Share(now), smoke.IsInUse(now), isReady && HasTyres(), smoke.Left());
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

bool Abilities::HasSlowMotion() const {
    return !NetworkLobby::IsMultiplayer() && !(session->playerCar && session->playerCar->Get<RizidBehaviour>());
}

void Abilities::KeepSlowMotion() {
    if (!slowmoButton) return;
    slowmoButton->object.SetActive(HasSlowMotion()); // a pause may switch the drift assist
    if (Time::Scale() == 0) return;                  // a pause presses the button, too, and uses nothing up
    constexpr float most = SlowButtonAction::Seconds;
    slowmoButton->Show(readyTimeSlow / most, isSlowMo, readyTimeSlow >= most, 1);
}

void Abilities::toggleSlowMo() {
    slowTimeScale = 0;
    isSlowMo = !isSlowMo;
}

void Abilities::doBoost(bool on) {
    isBoosted = on;
    if (session->playerCar) session->playerCar->Send("applyBoost", on || nosIsUse);
    if (RelayGUIInput* const relay = object.Get<RelayGUIInput>()) relay->doAccelerate(on);
}

// ---- The effect that the player has chosen for a cone ----

void Abilities::ShowEffect(const std::string& effect) {
    if (!session->nextCone) return;
    const Object* const effects = Object::Find("preloadedEffect");
    if (!effects) return Debug::LogError("Can not find preloadedEffect object");
    if (!effects->FindChild(effect)) return Debug::LogError("Can not find effect object : + ", effect);
    if (effectIns) effectIns->Destroy();
    const Object& cone = *session->nextCone; // whose forward is up
    effectIns = Object::Spawn("effects/" + effect, {cone.Position(), Quaternion::Look(cone.Up(), cone.Forward())});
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
    effectTaken = std::exchange(effectToShow, ""); // the next cone stands there without one
}
