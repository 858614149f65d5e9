/*
 * Keeps the garage's panel in step with the selected car: what can be done with it when the player
 * has it, and the way to get it when he doesn't. Selecting an item sets currentCar, on which the
 * lock display, the button for collections and the info page all rely. Whether and how a car can
 * be won comes from StepsToCar, so the texts depend on what the servers have answered. A car that
 * is won or given passes through OwnCar; UnlockCar adds the selection and the congratulation.
 */
#include "game/garage/ToggleUnlockButton.h"

#include "game/core/scene/Show.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "game/garage/CarButton.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/economy/Bundles.h"
#include "game/garage/economy/CarsToWin.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/widgets/UILabelDynamic.h"

static const Register<ToggleUnlockButton> registerPanel;
static const Register<CarInfoPage> registerInfoPage;

void ToggleUnlockButton::Describe(Description<ToggleUnlockButton>& panel) {
    using P = ToggleUnlockButton;
    panel.Fields<&P::HideGuiObjects, &P::unlockBackground, &P::bundleButton, &P::messageLabel>();
    panel.Messages<&P::OnSelectItem, &P::UnlockCar, &P::OwnCar, &P::LoadBundleGui>();
}

// ShowLock turns away a car that isn't currentCar, so currentCar is set before anything is done
// with the new car. An item without CarInformations, or none at all, clears it and ends here.
void ToggleUnlockButton::OnSelectItem(Object* item) {
    currentCar = item ? item->Get<CarInformations>() : nullptr;
    if (!currentCar) return;
    currentCar->doUnlocking();
    if (currentCar->orvanisCar && !currentCar->isLocked && currentCar->carInstance) Deliver(*currentCar->carInstance);
}

/// The tower's car comes once by road, wherever the player first has it, and once by air to where it belongs.
void ToggleUnlockButton::Deliver(Object& car) {
    static constexpr Stored<int> delivered{"FirstTimeCarAnim"}; // 1: by road, 2: by air
    InstantiateCars& cars = *InstantiateCars::instance;
    // The numbers are ranks. With 0 stored, a delivery by road stores 1, and one by air may still
    // follow and store 2. After 2, neither 2 < 2 nor 2 < 1 holds, so no delivery by road comes
    // after one by air. The rank is stored only when PlayCarAnim reports success; otherwise the
    // delivery stays due.
    const int way = cars.delivery == InstantiateCars::Delivery::ByAir ? 2 : 1;
    if (delivered < way && cars.PlayCarAnim(car)) delivered = way;
}

/// The key of a text.
static const char* WayToGet(const CarInformations& car) {
    struct Way {
        bool CarInformations::*comesSo;
        const char* text;
    };
    constexpr Way ways[] = {
        {&CarInformations::rewardCar, "Win it with XP, on your thirtieth day, or as the best of a week."},
        {&CarInformations::orvanisCar,
         "Win it like the Wind Racer. A helicopter brings it to the garage in the tower."},
        {&CarInformations::airplaneGarageCar, "Win it after the Wind Racer or the Sky Emir."},
        {&CarInformations::soccerGarageCar, "Win it after two of the other prizes."},
    };
    // The first entry that fits decides, so the order of the table matters: a car that is both
    // rewardCar and orvanisCar gets the text of rewardCar.
    for (const Way& way : ways)
        if (car.*way.comesSo) return way.text;
    const NetworkChecker* const servers = NetworkChecker::Instance.Get();
    // StepsToCar::To gives none in this case as well. Without asking here first, a missing
    // connection would read as a car that can't be won.
    if (!servers || servers->productConfigurations.empty()) return "How to win this car shows with a connection.";
    const auto steps = StepsToCar::To(car);
    if (!steps) return "This car can't be won yet.";
    return steps->byFriends ? "It is yours when friends have come by your invitation."
                            : "It is yours when you have seen its films.";
}

/// Every way to the car is shown, also beside one that is a reward: films may win that one, too.
void ToggleUnlockButton::ShowLock(const CarInformations& car) {
    if (&car != currentCar.Get()) return;
    Show(HideGuiObjects, !car.isLocked);
    unlockBackground->SetActive(car.isLocked);
    if (WinCarButton::Instance) WinCarButton::Instance->ShowStepsTo(car);
    // Comes after ShowStepsTo, because the place of this button depends on whether that call has
    // left the film button active.
    ShowBundleButton();
    messageLabel->SetTextKey(WayToGet(car));
}

// ---- What it belongs to ----

void ToggleUnlockButton::ShowBundleButton() {
    // BundleManager knows no collections until its answer has come, so it calls this method again
    // then. Until that moment the button stays hidden.
    const bool belongsToOne = currentCar && currentCar->isLocked && BundleManager::GetBundleByItemId(currentCar->carID);
    if (!bundleButton) return;
    bundleButton->SetActive(belongsToOne);
    const bool isAboveFilms = WinCarButton::Instance && WinCarButton::Instance->button->IsActiveItself();
    bundleButton->Get<UIArea>()->offset.y = isAboveFilms ? 248 : 174; // no gap is left
}

void ToggleUnlockButton::LoadBundleGui() {
    if (currentCar) BundleUIHandler::Open(currentCar->carID);
}

void CarInfoPage::Describe(Description<CarInfoPage>& page) {
    page.Fields<&CarInfoPage::name, &CarInfoPage::text, &CarInfoPage::way, &CarInfoPage::sharing,
                &CarInfoPage::friends>();
}

void CarInfoPage::OnStart() {
    const ToggleUnlockButton* const panel = ToggleUnlockButton::Instance.Get();
    const CarInformations* const car = panel ? panel->currentCar.Get() : nullptr;
    if (!car) return;
    name->text = Translations::Get(car->carName);
    text->text = Translations::Get(car->carName + " text");
    way->text = Translations::Get(car->isLocked ? WayToGet(*car) : "This car is yours.");
    const auto steps = StepsToCar::To(*car);
    sharing->SetActive(steps && steps->byFriends);
    // For a car won by films this fills the label too, but sharing stays switched off then.
    if (steps) friends->text = Translations::Get("New friends") + ' ' + steps->Count();
}

// ---- Getting a car ----

void ToggleUnlockButton::OwnCar(const std::string& carId) {
    CarInformations* const car = InstantiateCars::Find(carId);
    if (!car) return Debug::LogError("there is no car ", carId, " to own");
    // A car that he already has isn't unlocked a second time, yet its button is shown anew in
    // either case.
    if (car->IsLocked()) car->Unlock();
    CarButton::ShowAnew(*car);
}

// OwnCar comes first, so that the car is no longer locked when the grid selects it. An unknown id
// is logged there and ends here without a congratulation.
void ToggleUnlockButton::UnlockCar(const std::string& carId) {
    OwnCar(carId);
    const CarInformations* const car = InstantiateCars::Find(carId);
    if (!car) return;
    InstantiateCars::Grid()->ForceSelected(&car->object);
    GuiManager::SetGui(Dialogs::ShowCongratulationsYouUnlocked(Translations::Get(car->carName)));
}
