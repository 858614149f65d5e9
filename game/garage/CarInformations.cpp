/*
 * Keeps what the player has done with each car in stored values, and builds the chosen car's model
 * in the garage. Selecting an item leads to OnSelectItem(), which makes the model if needed and
 * then lets doUnlocking() record the car as the one driven. Lock and paint are stored under keys
 * that begin with carName, so renaming a car would lose both. One model stands in the garage at a
 * time, shared through the static garageCar.
 */
#include "game/garage/CarInformations.h"

#include "game/backend/Statistics.h"
#include "game/backend/gamedata/GameData.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/garage/CameraRotate.h"
#include "game/garage/CarButton.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/ToggleUnlockButton.h"
#include "game/garage/looks/BodyTexture.h"
#include "game/garage/looks/NumberPlates.h"
#include "game/garage/looks/TexturesReplacerList.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

static const Register<CarInformations> registerCarInformations;
static const Register<CarInformationSetter> registerSetter;

void CarInformations::Describe(Description<CarInformations>& car) {
    using C = CarInformations;
    car.Fields<&C::carID, &C::carName, &C::carModelHIAsset, &C::handling, &C::topSpeed, &C::acceleration,
               &C::allBodyTexturesNames>();
    car.Fields<&C::unlockAtStart, &C::defaultHidden, &C::rewardCar, &C::orvanisCar, &C::airplaneGarageCar,
               &C::soccerGarageCar>();
    car.Messages<&C::OnSelectItem, &C::NextBodyTexture>();
}

// ---- Whether the player has it ----

bool CarInformations::IsLocked() const { return Stored<bool>{Key("_locked_status"), true}; }

void CarInformations::doUnlocking() {
    // This has to be stored before IsLocked() reads it, or a car that everybody has would show as
    // locked the first time.
    if (unlockAtStart) Stored<bool>{Key("_locked_status")} = false;
    isLocked = IsLocked();
    if (carInstance && !isLocked) drivenCar = GetCarName();
    // It counts by the stored status, not by the isLocked fields, which other cars may not have
    // brought up to date yet. With three cars, two of them stored as unlocked, carsOwned becomes
    // 2.
    carsOwned = int(std::ranges::count(Object::FindAll<CarInformations>(), false, &CarInformations::IsLocked));
    if (ToggleUnlockButton::Instance) ToggleUnlockButton::Instance->ShowLock(*this);
}

void CarInformations::Unlock() {
    Stored<bool>{Key("_locked_status")} = false;
    doUnlocking();
    if (AppEngineUtility::Instance)
        AppEngineUtility::Instance->UploadPackageInfo(carID, "car", GameData::Current().MYXP);
}

std::string CarInformations::GetSelectedCarID() {
    const std::string driven = drivenCar;
    for (const CarInformations* car : Object::FindAll<CarInformations>())
        if (!driven.empty() && car->GetCarName() == driven) return car->carID;
    return {};
}

// ---- Its model ----

void CarInformations::OnSelectItem() {
    // If the model can't be made, doUnlocking() is left out and drivenCar keeps the car from
    // before.
    if (carInstance || MakeModel()) doUnlocking();
}

bool CarInformations::MakeModel() {
    // The first paint is stored before the model is made, so that BodyLook() and NextLook() have
    // one to go by.
    if (BodyLook().empty() && !allBodyTexturesNames.empty())
        PlayerPrefsWrapper::SetString(Key("_bodyTexture"), allBodyTexturesNames.front());
    Object* const model = Object::Spawn("InGarage/" + GetCarName(), object.Parent()->Parent());
    // The old model is destroyed after this check, so a failed spawn leaves the garage as it was.
    if (!model) return false;
    if (garageCar) garageCar->DestroyNow();
    garageCar = carInstance = model;
    if (NumbersPlatesPrefabs::instance) NumbersPlatesPrefabs::instance->LinkPlayersPlate(*model);
    if (CameraRotate::instance) CameraRotate::instance->LookAt(*model);
    PrepareLook(NextLook());
    return true;
}

// ---- Its paint ----

std::string CarInformations::BodyLook() const { return PlayerPrefsWrapper::GetString(Key("_bodyTexture")); }

std::string CarInformations::NextLook() const {
    const auto& looks = allBodyTexturesNames;
    const auto worn = std::ranges::find(looks, TexturesReplacerListData::GetAlternativeTextureName(BodyLook()));
    if (worn == looks.end()) return {}; // one that isn't sold is never given away
    // The paints go round in a circle: of A, B and C, B leads to C and C back to A. A single paint
    // leads to itself.
    return worn + 1 == looks.end() ? looks.front() : worn[1];
}

void CarInformations::NextBodyTexture() {
    const std::string next = NextLook();
    if (next.empty()) return;
    // Storing comes first, because NextLook() and the cards read the paint from there. With A, B
    // and C and A worn, B is stored and C is prepared.
    PlayerPrefsWrapper::SetString(Key("_bodyTexture"), next);
    PrepareLook(NextLook());
    CarButton::ShowAnew(*this);
    if (!carInstance) return;
    for (SetTextureFromPlayerPref* paint : carInstance->GetAllInChildren<SetTextureFromPlayerPref>())
        paint->doSet(next);
}

// ---- What it can do ----

void CarInformationSetter::Describe(Description<CarInformationSetter>& panel) {
    using P = CarInformationSetter;
    panel.Fields<&P::name, &P::handling, &P::topSpeed, &P::acceleration>();
    panel.Messages<&P::OnSelectItem>();
}

void CarInformationSetter::OnEnable() { OnSelectItem(InstantiateCars::Selected()); }

void CarInformationSetter::OnSelectItem(Object* item) {
    const CarInformations* const car = item ? item->Get<CarInformations>() : nullptr;
    // Without a car the panel keeps what it showed last.
    if (!car) return;
    name->text = Translations::Get(car->carName);
    // The conversion comes before the division, so 75 gives 0.75 rather than 0.
    const auto show = [](const Ref<UIBar>& bar, int percent) { bar->value = float(percent) / 100; };
    show(handling, car->handling);
    show(topSpeed, car->topSpeed);
    show(acceleration, car->acceleration);
}
