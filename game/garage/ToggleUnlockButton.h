#pragma once

#include "game/garage/CarInformations.h"
#include "platform/scene/Only.h"

class UILabel;
class UILabelDynamic;

/// Shows what the player can do with the car that stands in the garage: drive it and change it, or learn how to get it.
class ToggleUnlockButton : public Component {
public:
    static inline Only<ToggleUnlockButton> Instance;

    Ref<CarInformations> currentCar;
    std::vector<Ref<Object>> HideGuiObjects; // shown only while the player has the car
    Ref<Object> unlockBackground;            // shown while he doesn't
    Ref<UILabelDynamic> messageLabel;        // there: how to get it
    Ref<Object> bundleButton;                // shown with it, when the car belongs to a collection

    void ShowLock(const CarInformations& car); // does nothing for another one than the current car

    void UnlockCar(const std::string& carId); // the player has won it: he gets it, and drives it from now on
    void OwnCar(const std::string& carId);    // the same for one that he was given, without ceremony

    void ShowBundleButton();
    void LoadBundleGui(); // the page of all collections, with this car's one in front

    void OnSelectItem(Object* item);

    static void Describe(Description<ToggleUnlockButton>& panel);
    void OnCreate() override { Instance = this; }

private:
    static void Deliver(Object& car);
};

/// Tells what kind of car stands in the garage, and how one gets it. Of one that friends win it tells how that works.
class CarInfoPage : public Component {
public:
    Ref<UILabel> name, text, way;
    Ref<Object> sharing;  // shown for such a car
    Ref<UILabel> friends; // there: how many have come, of how many

    static void Describe(Description<CarInfoPage>& page);
    void OnStart() override;
};
