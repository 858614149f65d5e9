#pragma once

#include "game/garage/looks/CollectorsPlates.h"
#include "platform/scene/Only.h"

class UIInput;
class UILabel;

/// The shop for collectors' number plates. The player chooses a metal and writes on it; each of the metals shows at
/// once what he writes. Below stand the plates that he has already.
class NumberPlateSystem : public Component {
public:
    static inline Only<NumberPlateSystem> instance;

    Ref<UIInput> plateCode, plateNumber;
    Ref<UILabel> platePrice, message;
    Ref<Object> preview, grid, buyButton, wearButton;
    Ref<Object> purchased, purchasedName; // hold his plates, made from the template "plates/Owned"; say what they are

    void OnInputChanged() { UpdatePrice(); }
    void OnSelectItem(Object* item); // one of the metals
    void Show(const PlateData& bought);
    void Purchase(); // and puts it on the car
    void Wear();

    static void Describe(Description<NumberPlateSystem>& shop);
    void OnCreate() override { instance = this; }
    void OnStart() override;

private:
    PlateData Written() const;
    void UpdatePrice();
    void ShowAnswer(const PlateData& plate);
    void ShowPurchased();
    void Say(const char* text, const char* color);

    int selected = 0; // of the metals
};

/// A plate on a screen, to choose: one that the shop sells, or one that the player has.
class PlateInformations : public Component {
public:
    int plateindex = -1; // in the shop's list; none: he has it
    PlateData plateData;

    void UpdatePlate(); // shows it
    void OnClick();

    static void Describe(Description<PlateInformations>& item);
};
