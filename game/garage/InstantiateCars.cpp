#include "game/garage/InstantiateCars.h"

#include "game/core/storage/CheckedPreferences.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/storage/TypedKeyText.h"
#include "game/startup/PlayerName.h"
#include "platform/base/Words.h"

static const Register<InstantiateCars> registerCars;
static const Register<scrollerNextButton> registerNextButton;
static const Register<GarageOnProfileChanged> registerProfile;

void InstantiateCars::Describe(Description<InstantiateCars>& cars) {
    cars.Fields<&InstantiateCars::grid, &InstantiateCars::defaultHiddenCars>();
}

UIGridSelected* InstantiateCars::Grid() { return instance ? instance->grid.Get() : nullptr; }
Object* InstantiateCars::Selected() { return Grid() ? Grid()->Selected() : nullptr; }

CarInformations* InstantiateCars::Find(std::string_view carID) {
    for (CarInformations* car : Object::FindAll<CarInformations>())
        if (Lower(car->carID) == Lower(carID)) return car;
    return nullptr;
}

// ---- Which cars there are ----

std::string InstantiateCars::HiddenAtFirst() const {
    std::string ids = defaultHiddenCars;
    for (const CarInformations* car : Object::FindAll<CarInformations>())
        if (car->defaultHidden) ids += ',' + car->carID;
    return ids;
}

void InstantiateCars::OnStart() {
    const std::string hidden = EncryptedPlayerPrefs::GetString("HideCars", HiddenAtFirst());
    Debug::Log("Hide cars : ", hidden);
    const std::vector<std::string_view> ids = SplitList(hidden);
    for (CarInformations* car : Object::FindAll<CarInformations>())
        if (std::ranges::find(ids, car->carID) != ids.end()) car->object.DestroyNow();
    grid->object.SetActive(true);
    SelectPlayersCar();
}

// ---- Which one stands here ----

void InstantiateCars::SelectPlayersCar() {
    const std::string wanted = PlayerPrefsWrapper::GetString("car_body_model");
    const std::vector<CarInformations*> cars = Object::FindAll<CarInformations>();
    if (cars.empty()) return;
    const auto known = std::ranges::find(cars, wanted, &CarInformations::GetCarName);
    if (known == cars.end()) Debug::Log("can not find car ", wanted);
    grid->ForceSelected(&(known == cars.end() ? cars.front() : *known)->object);
}

void InstantiateCars::SelectNewCarAvailable() {
    const std::string released = EncryptedPlayerPrefs::GetString("NewCars");
    const std::vector<std::string_view> ids = SplitList(released);
    CarInformations* const car = ids.empty() ? nullptr : Find(ids.front());
    if (!car) return;
    Debug::Log("New cars available : ", released);
    grid->ForceSelected(&car->object);
    EncryptedPlayerPrefs::SetString("NewCars", "");
}

void scrollerNextButton::Describe(Description<scrollerNextButton>& button) {
    button.Fields<&scrollerNextButton::forward>();
    button.Messages<&scrollerNextButton::OnClick>();
}

void scrollerNextButton::OnClick() {
    UIGridSelected* const cars = InstantiateCars::Grid();
    if (!cars) return;
    if (forward) cars->GoNext(true);
    else cars->GoBack(true);
}

void GarageOnProfileChanged::Describe(Description<GarageOnProfileChanged>& garage) {
    garage.Messages<&GarageOnProfileChanged::OnUserDataChanged>();
}

void GarageOnProfileChanged::OnUserDataChanged() {
    if (EnterNameChecker* const checker = Object::FindFirst<EnterNameChecker>()) checker->OnStart();
    if (InstantiateCars::instance) InstantiateCars::instance->SelectPlayersCar();
}
