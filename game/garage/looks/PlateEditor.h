#pragma once

#include "platform/scene/Object.h"

class UIInput;
struct PlateData;

/// The page where the player writes his number plate. His car in the garage wears it at once.
class NumberPlateSetter : public Component {
public:
    // What stands on his plate: the one that he wrote here, or one from the shop that he wears in its place.
    static std::string player_Area_plate(); // the name of a set of plates, see NPPrefab, or a model from the shop
    static std::string player_code_plate();
    static std::string player_number_plate();

    Ref<UIInput> number, code; // where he writes

    static void DressCar(); // the one in the garage, in what has just been chosen

    void OnInputChanged();    // keeps both and shows them
    void UpdateNumberPlate(); // closes the page

    static void Describe(Description<NumberPlateSetter>& page);
    void OnEnable() override;
};

/// The player's plate on a screen. A click leads to the page.
class NumberPlateClass : public Component {
public:
    static void ShowAll(); // after it has changed
    static void Show(const Object& preview, const PlateData& plate);
    void OnClick();

    static void Describe(Description<NumberPlateClass>& preview);
    void OnStart() override { Show(); }

private:
    void Show();
};

/// One of the places whose plates there are; the key of the UILabelDynamic below it is its name.
class NumberPlateSelect : public Component {
public:
    void OnSelectItem();
    void OnClick() { OnSelectItem(); }
    void Mark(); // whether his plate comes from there

    static void Describe(Description<NumberPlateSelect>& choice);
    void OnStart() override { Mark(); }

private:
    std::string Area() const;
};
