/*
 * Books the charges of nitrous, smoke and effects, and lets the player choose his smoke's colours
 * and his effect. A charge isn't taken off a balance: one counter grows with what is earned,
 * another with what is spent, and the difference is left. The buttons of a kind share one stored
 * choice, so a click stores it and then has all of them redraw their marks. A click on a colour
 * also lets the garage's car smoke for a moment.
 */
#include "game/garage/economy/Consumables.h"

#include "game/cars/addons/CarSmoke.h"
#include "game/cars/addons/TyreTraces.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/text/Translations.h"
#include "game/garage/CarInformations.h"
#include "platform/base/Colors.h"
#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIPlate.h"
#include "platform/ui/UITexture.h"

static const Register<ConsumableCount> registerCount;
static const Register<ColorButton> registerColorButton;
static const Register<EffectButton> registerEffectButton;

void Consumables::Earn(const Consumable& consumable, int count) {
    PlayerPrefsWrapper::ChangeNewest({consumable.earned.key}, [&] { consumable.earned = consumable.earned + count; });
}

void Consumables::Book(const std::string& profile, const std::string& session, const Uses& uses) {
    if (uses.nos <= 0 && uses.smoke <= 0 && uses.effect <= 0) return;
    using Player = PlayerPrefsWrapper;
    constexpr std::string_view latest = "BookedSession";
    const std::pair<const Consumable&, int> all[] = {{Nos, uses.nos}, {Smoke, uses.smoke}, {Effect, uses.effect}};
    Player::ChangeNewest(profile, {"NOS", "SMOKE", "EFFECT", "Consumed", latest}, [&] {
        // The session is noted together with its uses, so that the same one reported twice in a
        // row is spent once.
        if (Player::GetStringFromProfile(profile, latest) == session) return;
        for (const auto& [consumable, count] : all) {
            const auto& [earned, spent] = consumable;
            const int before = Player::GetIntFromProfile(profile, spent.key);
            const int left = Player::GetIntFromProfile(profile, earned.key, earned.otherwise) - before;
            // With 5 earned and 3 spent, 2 are left: a use of 2 raises spent to 5, while a use of
            // 3 changes nothing for this kind. It is all or nothing, so spent doesn't outgrow
            // earned here.
            if (count > 0 && count <= left) // what was found on the way isn't among these
                Player::SetIntToProfile(profile, spent.key, before + count);
        }
        // Noted even if a kind was passed over above, so that a repeat doesn't book that one
        // later.
        Player::SetStringToProfile(profile, latest, session);
    });
}

void ConsumableCount::Describe(Description<ConsumableCount>& count) { count.Fields<&ConsumableCount::kind>(); }

void ConsumableCount::OnEnable() {
    Refresh();
    CallEvery(0.5f, [this] { Refresh(); }); // he may win some while he looks at it, or somebody else sign in
}

void ConsumableCount::Refresh() {
    // A kind that matches none of the three keys leaves the label as it is.
    for (const Consumable& consumable : {Consumables::Nos, Consumables::Smoke, Consumables::Effect})
        if (kind == consumable.earned.key) object.Get<UILabel>()->text = Translations::Number(consumable.Left());
}

// ---- Smoke ----

void ColorButton::Describe(Description<ColorButton>& button) {
    button.Fields<&ColorButton::colors, &ColorButton::swatches>();
    button.Messages<&ColorButton::OnClick>();
}

// OnClick calls this too, to move the mark. Where swatches is set, it needs at least as many
// children as there are colours, since at() fails beyond the last one.
void ColorButton::OnEnable() {
    UIPlate::ShowChosen(object, CarSmoke::PlayersColors() == colors);
    for (std::size_t i = 0; swatches && i < colors.size(); ++i)
        swatches->Children().at(i)->Get<UITexture>()->color = colors[i];
}

void ColorButton::OnStart() {
    if (CarSmoke::PlayersColors() == colors) UICamera::Select(&object); // keys begin here
}

void ColorButton::OnClick() {
    UICamera::Select(&object); // Return would choose those of before again
    CarSmoke::SetPlayersColors(colors);
    for (ColorButton* button : Object::FindAll<ColorButton>()) {
        button->OnEnable();
        // Stops a trial that still runs on another button, so that two colours don't mix. This
        // button is among them, which is why its own trial starts after the loop.
        button->StopAllRoutines();
    }
    StartRoutine(TryOut());
}

void SmokeFromRearTyres(const Object& car, const Color& color) {
    constexpr float puffsPerSecond = 14;
    // Carries the fraction of a puff from frame to frame. At 60 frames a second each adds about
    // 0.23, so a puff comes roughly every fourth frame; a slow frame of 0.2 seconds adds 2.8 and
    // gives two or three. Without it the amount of smoke would depend on the frame rate.
    static float due = 0;
    const TyreTraces::Ground* const ground = TyreTraces::On({});
    if (!ground || !ground->smoke) return;
    // Reached only where there is smoke to emit, so nothing piles up meanwhile to burst out later.
    for (due += puffsPerSecond * Time::Delta(); due > 1; --due)
        for (const char* wheel : {"PivotRL", "PivotRR"})
            if (const Object* const tyre = car.FindChild(wheel))
                ground->smoke->Emit(tyre->Position() - Vector3::Up * 0.2f, -tyre->Forward() * 2, 1, color);
}

Routine ColorButton::TryOut() {
    constexpr float seconds = 2.5f;
    // The car is checked again on each frame, because it may be gone after the wait. The share of
    // time passed picks the colour: 1.25 of 2.5 seconds gives the middle, 0.5.
    for (float passed = 0; CarInformations::garageCar && passed < seconds; passed += Time::Delta()) {
        SmokeFromRearTyres(*CarInformations::garageCar, ColorAt(colors, passed / seconds));
        co_await NextFrame();
    }
}

// ---- Effects ----

void EffectButton::Describe(Description<EffectButton>& button) {
    button.Fields<&EffectButton::effect>();
    button.Messages<&EffectButton::OnClick>();
}

void EffectButton::OnEnable() { UIPlate::ShowChosen(object, Consumables::chosenEffect.Get() == effect); }

void EffectButton::OnStart() {
    if (Consumables::chosenEffect.Get() == effect) UICamera::Select(&object);
}

void EffectButton::OnClick() {
    UICamera::Select(&object);
    Consumables::chosenEffect = effect;
    // The choice is one value for all buttons, so the one chosen before must lose its mark as
    // well.
    for (EffectButton* button : Object::FindAll<EffectButton>()) button->OnEnable();
}
