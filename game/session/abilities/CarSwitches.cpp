#include "game/session/abilities/CarSwitches.h"

#include "game/cars/addons/CarHorn.h"
#include "game/cars/addons/CarVanish.h"
#include "game/cars/physics/CarControl.h"
#include "game/core/Playing.h"
#include "game/session/actions/CarActions.h"
#include "game/session/hud/ProgressButton.h"

static const Register<SirenAbility> registerSirenAbility;
static const Register<VanishAbility> registerVanishAbility;

static void Show(ProgressButton& button, bool isOn) {
    if (isOn) button.InUse();
    else button.NotInUse();
}

void SirenButtonAction::Start(GameSession& session, bool /*forward*/) {
    if (CarControl* const car = ControlOf(session, CarId)) car->setSirenOn(!car->sirenOn);
}

void SirenAbility::Describe(Description<SirenAbility>& ability) {
    ability.Base<Ability>();
    ability.Messages<&SirenAbility::ToggleSiren>();
}

void SirenAbility::ToggleSiren() { Use<SirenButtonAction>(); }
bool SirenAbility::IsThere() const { return Playing::Now().playerCar->Get<PoliceSiren>(); }
void SirenAbility::ShowOn(ProgressButton& button) const { Show(button, Playing::Now().carControl->sirenOn); }

void VanishButtonAction::Start(GameSession& session, bool /*forward*/) {
    if (CarControl* const car = ControlOf(session, CarId)) car->visible = !car->visible;
}

void VanishAbility::Describe(Description<VanishAbility>& ability) {
    ability.Base<Ability>();
    ability.Messages<&VanishAbility::ToggleVanish>();
}

void VanishAbility::ToggleVanish() { Use<VanishButtonAction>(); }
bool VanishAbility::IsThere() const { return Playing::Now().playerCar->Get<CarVanish>(); }
void VanishAbility::ShowOn(ProgressButton& button) const { Show(button, Playing::Now().carControl->visible); }
