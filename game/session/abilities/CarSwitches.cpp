#include "game/session/abilities/CarSwitches.h"

#include "game/cars/addons/AxleSupport.h"
#include "game/cars/addons/CarHorn.h"
#include "game/cars/addons/CarVanish.h"
#include "game/cars/physics/CarSettings.h"
#include "game/core/Playing.h"
#include "game/session/actions/CarActions.h"
#include "game/session/hud/ProgressButton.h"
#include "game/ui/widgets/ButtonBehaviours.h"

static const Register<AxleAbility> registerAxleAbility;
static const Register<SirenAbility> registerSirenAbility;
static const Register<VanishAbility> registerVanishAbility;

static void Show(ProgressButton& button, bool isOn) {
    if (isOn) button.InUse();
    else button.NotInUse();
}

void SirenButtonAction::Start(GameSession& session, bool /*forward*/) {
    if (CarControl* const car = PartOf<CarControl>(session, CarId)) car->setSirenOn(!car->sirenOn);
}

void SirenAbility::Describe(Description<SirenAbility>& ability) {
    ability.Base<Ability>();
    ability.Messages<&SirenAbility::ToggleSiren>();
}

void SirenAbility::ToggleSiren() { Use<SirenButtonAction>(); }
bool SirenAbility::IsThere() const { return Playing::Now().playerCar->Get<PoliceSiren>(); }
void SirenAbility::ShowOn(ProgressButton& button) const { Show(button, Playing::Now().carControl->sirenOn); }

void VanishButtonAction::Start(GameSession& session, bool /*forward*/) {
    if (CarControl* const car = PartOf<CarControl>(session, CarId)) car->visible = !car->visible;
}

void VanishAbility::Describe(Description<VanishAbility>& ability) {
    ability.Base<Ability>();
    ability.Messages<&VanishAbility::ToggleVanish>();
}

void VanishAbility::ToggleVanish() { Use<VanishButtonAction>(); }
bool VanishAbility::IsThere() const { return Playing::Now().playerCar->Get<CarVanish>(); }
void VanishAbility::ShowOn(ProgressButton& button) const { Show(button, Playing::Now().carControl->visible); }

void AxleButtonAction::Start(GameSession& session, bool /*forward*/) {
    CarControl* const car = PartOf<CarControl>(session, CarId);
    CarSettings* const settings = car ? car->object.Get<CarSettings>() : nullptr;
    if (!settings || settings->tractionAxle == CarSettings::Front) return;
    const bool drivesAll = settings->tractionAxle != CarSettings::All;
    settings->tractionAxle = drivesAll ? CarSettings::All : CarSettings::Rear;
    car->object.Send(drivesAll ? "OnFourWheel" : "OnRearWheel");
    car->setHazardsOn(!drivesAll);
}

void AxleAbility::Describe(Description<AxleAbility>& ability) {
    ability.Base<Ability>();
    ability.Messages<&AxleAbility::ToggleAxle>();
}

void AxleAbility::ToggleAxle() {
    wantsAll = !wantsAll;
    Use<AxleButtonAction>();
}

/// The car has its own driven wheels again, and the log begins with them.
void AxleAbility::Begin() {
    if (wantsAll) Use<AxleButtonAction>();
}

bool AxleAbility::IsThere() const { return Playing::Now().playerCar->Get<AxleSupport>(); }

void AxleAbility::ShowOn(ProgressButton& button) const {
    const CarSettings* const settings = Playing::Now().playerCar->Get<CarSettings>();
    const bool drivesAll = settings && settings->tractionAxle == CarSettings::All;
    ShowIconDown(button.object, !drivesAll);
}
