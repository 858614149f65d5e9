#pragma once

#include "game/garage/CarInformations.h"
#include "game/ui/widgets/SelectableGrid.h"
#include "platform/scene/Only.h"

/// The cars of the garage, of which one stands here: its model is put below this object.
class InstantiateCars : public Component {
public:
    static inline Only<InstantiateCars> instance;

    enum class Delivery { ByRoad, ByAir, None };

    Ref<UIGridSelected> grid;             // switched on once the cars are known
    Delivery delivery = Delivery::ByRoad; // of a new car; none where there is no way in
    std::string defaultHiddenCars;        // their ids, separated by commas; "HideCars" from the server takes its place

    static UIGridSelected* Grid(); // null outside the garage
    static Object* Selected();     // the item of the car that stands here; null when there is none
    static CarInformations* Find(std::string_view carID); // of any edition; null when the garage doesn't have it

    static void RemoveHiddenCars(); // wherever "garage/Cars" has just been spawned

    // Of the car that stands here:
    static bool IsCarArriving(); // the player wants to see that
    static bool IsCarLocked();   // he doesn't have it, so that there is nothing to change on it

    void SelectPlayersCar();
    void SelectNewCarAvailable();  // the first one that a server has released
    bool PlayCarAnim(Object& car); // a new one is delivered, if that is possible here

    static void Describe(Description<InstantiateCars>& cars);
    void OnStart() override;

private:
    CarInformations* NewCar() const;
    Routine Slide(Ref<Object> car);
};

/// Leads to the car beside the present one.
class scrollerNextButton : public Component {
public:
    bool forward = true;

    void OnClick();

    static void Describe(Description<scrollerNextButton>& button);
};

/// After another player has signed in, his car stands in the garage. Who comes here plays for no club's event any more.
class GarageOnProfileChanged : public Component {
public:
    void OnUserDataChanged();

    static void Describe(Description<GarageOnProfileChanged>& garage);
    void OnStart() override;
};
