/*
 * Decides which cars the garage has and which one stands in it, and plays the delivery of a new
 * one. At the start hidden cars are removed, the grid is switched on and the player's car is
 * selected; the model comes from that car's OnSelectItem(). Other code asks through the static
 * methods, which cope with there being no garage. When the player's data changes, the model, locks
 * and cards are renewed and the selection is made again.
 */
#include "game/garage/InstantiateCars.h"

#include "game/community/clubs/ClubManager.h"
#include "game/community/rewards/MergedRewards.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/storage/Stored.h"
#include "game/garage/CarButton.h"
#include "game/garage/economy/Consumables.h"
#include "game/garage/looks/NumberPlates.h"
#include "game/startup/PlayerName.h"
#include "platform/animation/Animation.h"
#include "platform/audio/Audio.h"
#include "platform/base/Words.h"
#include "platform/scene/Time.h"

static const Register<InstantiateCars> registerCars;
static const Register<scrollerNextButton> registerNextButton;
static const Register<GarageOnProfileChanged> registerProfile;

void InstantiateCars::Describe(Description<InstantiateCars>& cars) {
    cars.Fields<&InstantiateCars::grid, &InstantiateCars::delivery, &InstantiateCars::defaultHiddenCars>();
}

UIGridSelected* InstantiateCars::Grid() { return instance ? instance->grid.Get() : nullptr; }
Object* InstantiateCars::Selected() { return Grid() ? Grid()->Selected() : nullptr; }

CarInformations* InstantiateCars::Find(std::string_view carID) {
    // Edition and capitals are dropped from the id asked for, but from carID just the capitals, so
    // a carID must be written without an edition.
    const std::string id = Lower(WithoutEdition(std::string(carID)));
    for (CarInformations* car : Object::FindAll<CarInformations>())
        if (Lower(car->carID) == id) return car;
    return nullptr;
}

bool InstantiateCars::IsCarArriving() {
    const Object* const car = CarInformations::garageCar.Get();
    return car && car->Get<Animation>()->IsPlaying();
}

// This reads the field that doUnlocking() keeps, not the stored status.
bool InstantiateCars::IsCarLocked() { return Selected() && Selected()->Get<CarInformations>()->isLocked; }

// ---- Which cars there are ----

static constexpr Stored<bool> hasFirstCar{"FirstCarDelivered"};

/// What holds as long as no server has named any.
static std::string HiddenAtFirst() {
    std::string ids = InstantiateCars::instance ? InstantiateCars::instance->defaultHiddenCars : "";
    for (const CarInformations* car : Object::FindAll<CarInformations>())
        if (car->defaultHidden) ids += ',' + car->carID;
    return ids;
}

void InstantiateCars::RemoveHiddenCars() {
    // A stored list replaces the one built in; the two are not merged.
    const std::string hidden = hiddenCars.Or(HiddenAtFirst());
    Debug::Log("Hide cars : ", hidden);
    // The pieces are views into `hidden`, which has to live as long as they are used.
    const std::vector<std::string_view> ids = SplitList(hidden);
    // Ids are compared letter for letter here, unlike in Find().
    for (CarInformations* car : Object::FindAll<CarInformations>())
        if (std::ranges::find(ids, car->carID) != ids.end()) car->object.DestroyNow();
}

void InstantiateCars::OnStart() {
    // Hidden cars must go before the grid is switched on and a car is selected, or one of them
    // could be chosen.
    RemoveHiddenCars();
    grid->object.SetActive(true);
    SelectPlayersCar();
    if (NewCar()) Object::Spawn("garage/NewCar");
    else if (CarInformations::garageCar && !hasFirstCar) PlayCarAnim(*CarInformations::garageCar);
    // Set whichever way was taken, so the first car's delivery isn't played at a later start.
    hasFirstCar = true;
}

// ---- Which one stands here ----

/// The first in the row for who was last in one that isn't his: levels can be opened with any car.
void InstantiateCars::SelectPlayersCar() {
    const std::string wanted = drivenCar;
    const std::vector<CarInformations*> cars = Object::FindAll<CarInformations>();
    if (cars.empty()) return;
    // The stored lock is asked, so an outdated isLocked field doesn't matter.
    const auto known = std::ranges::find_if(
        cars, [&](const CarInformations* car) { return car->GetCarName() == wanted && !car->IsLocked(); });
    if (known == cars.end()) Debug::Log("can not find car ", wanted);
    grid->ForceSelected(&(known == cars.end() ? cars.front() : *known)->object);
}

CarInformations* InstantiateCars::NewCar() const {
    const std::string released = newCars;
    for (const std::string_view id : SplitList(released)) // some may be for newer games only
        if (CarInformations* const car = Find(id)) return car;
    return nullptr;
}

void InstantiateCars::SelectNewCarAvailable() {
    CarInformations* const car = NewCar();
    if (!car) return;
    Debug::Log("New car available : ", car->carID);
    grid->ForceSelected(&car->object);
    // This empties the whole list: if it named several cars, the others aren't announced after
    // this one.
    newCars = "";
    // The model exists once the selection has made it, which is why ForceSelected() comes first.
    if (car->carInstance) PlayCarAnim(*car->carInstance);
}

bool InstantiateCars::PlayCarAnim(Object& car) {
    // False tells the caller that no delivery was started.
    if (delivery == Delivery::None) return false;
    const bool byAir = delivery == Delivery::ByAir;
    Animation& animation = *car.Get<Animation>();
    animation.clip = byAir ? "New Car Orvanis" : "New Car"; // for one that starts only now
    animation.Play(animation.clip);
    if (byAir) {
        // The props hang on the car, so they move with it and go when it is destroyed.
        for (const char* prop : {"DeliveryHelicopter", "DeliveryStand"}) Object::Spawn(prop, &car);
        return true;
    }
    if (Object* const seat = car.FindChild("RacerSeatPosition")) Object::Spawn("DeliveryMan", seat);
    Audio::PlayOnce(Audio::Find("cars/tyre_stop"), 0.5f);
    RestartRoutine(Slide(&car));
    return true;
}

/// Its tyres smoke until it stands.
Routine InstantiateCars::Slide(Ref<Object> car) {
    constexpr float seconds = 1.6f;
    // The car is checked in each frame, since choosing another one destroys it. At 60 frames a
    // second this runs for about 96 frames.
    for (float passed = 0; car && passed < seconds; passed += Time::Delta()) {
        SmokeFromRearTyres(*car, Color::White);
        co_await NextFrame();
    }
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

// The flag is static and would otherwise keep its value from an earlier scene.
void GarageOnProfileChanged::OnStart() { RizidClubManager::playsForEvent = false; }

// The order matters. Once the old model is gone, doUnlocking() can't write its car into drivenCar,
// and the selection at the end has to make a new model. The locks are renewed before that
// selection, so that cars which everybody has are stored as unlocked for this player too and can
// be found as his.
void GarageOnProfileChanged::OnUserDataChanged() {
    if (EnterNameChecker::instance) EnterNameChecker::instance->OnStart();
    if (CarInformations::garageCar) CarInformations::garageCar->DestroyNow(); // it wears what the other one chose
    NumbersPlatesPrefabs::SetDefaultPlate();
    for (CarInformations* car : Object::FindAll<CarInformations>()) {
        car->doUnlocking();
        CarButton::ShowAnew(*car);
    }
    if (InstantiateCars::instance) InstantiateCars::instance->SelectPlayersCar();
}
