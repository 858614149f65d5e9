#pragma once

#include "platform/scene/Object.h"

class UIInput;

/// The page where the player writes his number plate. His car in the garage wears it at once.
class NumberPlateSetter : public Component {
public:
    // What stands on his plate.
    static std::string player_Area_plate(); // the name of a set of plates, see NPPrefab
    static std::string player_code_plate();
    static std::string player_number_plate();

    Ref<UIInput> number, code; // where he writes

    void OnInputChanged();    // keeps both and shows them
    void UpdateNumberPlate(); // closes the page

    static void Describe(Description<NumberPlateSetter>& page);
    void OnEnable() override;
};

/// The player's plate on a screen. A click leads to the page.
class NumberPlateClass : public Component {
public:
    static void ShowAll(); // after it has changed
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

    static void Describe(Description<NumberPlateSelect>& choice);
    void OnStart() override { Mark(); }

private:
    std::string Area() const;
    void Mark();
};
