#include "game/session/hud/TyreHealth.h"

#include "game/cars/addons/CarDamage.h"
#include "game/cars/addons/CarInterior.h"
#include "game/cars/addons/CarVisuals.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/input/XInput.h"
#include "game/cars/physics/CarMain.h"
#include "game/core/Playing.h"
#include "game/ui/widgets/Panels.h"
#include "game/world/level/CarResets.h"
#include "platform/audio/Audio.h"
#include "platform/base/Colors.h"
#include "platform/ui/Skin.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

static const Register<carBodyStatus> registerCarBodyStatus;

void carBodyStatus::Describe(Description<carBodyStatus>& status) {
    status.Fields<&carBodyStatus::warnBelow, &carBodyStatus::repairing, &carBodyStatus::stuck>();
}

void carBodyStatus::OnStart() {
    for (std::size_t i = 0; const char* name : {"WheelFL", "WheelFR", "WheelRL", "WheelRR"}) {
        const Object* const place = object.FindChild(name);
        if (!place) return Debug::LogError(object.name, " has no ", name);
        tyres[i++] = {place->GetInChildren<UIBar>(), place->GetInChildren<UILabel>()};
    }
}

void carBodyStatus::OnFrame() {
    const CarControl* const car = Playing::Now().carControl.Get();
    const CarDamage* const damage = car ? car->object.Get<CarDamage>() : nullptr;
    if (repairing) HUDAnimController::Show(*repairing, damage && damage->IsRepairing());
    const GravityPull* const resets = car ? car->object.Get<GravityPull>() : nullptr;
    const bool isDriven = !Playing::Now().IsReplay && !Playing::Now().isGameOver;
    const bool hasKeys = RelayGUIInput::DrivesByKeys() && XInput::AreTheCars();
    const bool canReset = CarMain::instance && CarMain::instance->CanReset() && hasKeys;
    if (stuck) HUDAnimController::Show(*stuck, resets && resets->IsStuck(2) && canReset && isDriven);
    const bool isShown = car && CarVisuals::TyresWear();
    for (const auto& part : object.Children()) part->SetActive(isShown);
    if (!isShown) return;
    const auto wheels = car->Wheels();
    for (std::size_t i = 0; i < tyres.size(); ++i)
        if (wheels[i] && tyres[i].bar && tyres[i].label) Show(tyres[i], Clamp01(wheels[i]->health / CarWheel::NewTyre));
}

/// The game is over, say. What it shows lies elsewhere on the display.
void carBodyStatus::OnDisable() {
    for (const Ref<Object>& hint : {repairing, stuck})
        if (hint) hint->SetActive(false);
}

void carBodyStatus::Show(Tyre& tyre, float health) const {
    const bool isLow = health < warnBelow, isBright = std::fmod(Time::Now(), 0.5) < 0.25;
    if (isLow && !std::exchange(tyre.wasLow, isLow)) Audio::PlayOnce(Audio::Find(Skin::Sound("refused")));
    tyre.wasLow = isLow;
    const bool isWorn = health < 0.5f;
    const bool seesDashboard = InteriorSwitch::instance && InteriorSwitch::instance->SeesDashboard();
    tyre.bar->object.SetActive(isWorn || !seesDashboard); // the dial that good ones belong to isn't there
    tyre.bar->value = health;
    tyre.bar->color = ColorNamed(isLow ? "brake" : isWorn ? "signal" : "plate");
    tyre.bar->empty = isLow && isBright ? ColorNamed("brake") : ColorNamed("empty");
    tyre.label->text = isWorn && health > 0 ? std::to_string(int(std::ceil(health * 100))) : "";
}
