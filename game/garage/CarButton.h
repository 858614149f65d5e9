#pragma once

#include "game/garage/CarInformations.h"

class UITexture;

/// A card with a car on it, or with something else that one can win. A click chooses the car in the garage, unless
/// somebody else handles it; keys go on from the chosen one to the button that drives it.
class CarButton : public Component {
public:
    std::string CarId; // of a car, in any letters; or with "smoke", "nos" or "effect" in it
    Ref<UITexture> icon;
    Ref<Object> lock;     // shown while the player doesn't have the car
    Ref<Object> selector; // shown on the chosen card
    Ref<Object> handler;  // gets "OnClick" with this button

    CarInformations* getCarInfo() const;
    void SetCar(std::string id);
    void setInfo();                                   // after the player has won the car
    static void ShowAnew(const CarInformations& car); // on all its cards
    static bool CanShow(const std::string& id);       // a car that is held back is nowhere
    void Mark(bool isChosen);

    void OnClick();

    static void Describe(Description<CarButton>& button);
    void OnEnable() override;
};

/// Leads from a page to a car that the player doesn't have yet: beside it stands what wins it. Gone once he has it.
class BuyCarButton : public Component {
public:
    std::string Car; // its id

    void OnClick();

    static void Describe(Description<BuyCarButton>& button);
    void OnStart() override;
};

/// The row of all cars in the garage. It sits on the camera that shows the cards.
class CarsRow : public Component {
public:
    Ref<Object> cards;
    std::string card; // the template of one

    void OnSelectItem(Object* item); // another car stands in the garage
    void OnReveal(Object*) { StopAllRoutines(); } // the row stays with the keys
    void OnArrow(Object* focus);                  // which choose as they go along it

    static void Describe(Description<CarsRow>& row);
    void OnEnable() override;

private:
    void MakeCards();
    Routine Reveal(Ref<CarButton> button);
};
