#pragma once

#include "game/core/storage/Stored.h"
#include "platform/scene/Object.h"

#include <string>
#include <vector>

inline constexpr Stored<int> carsOwned{"CarsOwned"}; // as the garage has counted them last

/// A car as the garage knows it: what it can do, whether the player has it, and how he has painted it. Each car has
/// one, an item of the garage's grid; its model is made when the player chooses it there.
class CarInformations : public Component {
public:
    std::string carID;           // for servers and lists
    std::string carName;         // for people; what is stored about the car begins with it
    std::string carModelHIAsset; // the template that one drives; "InGarage/" before it: to look at
    int handling = 50, topSpeed = 50, acceleration = 50; // 0 to 100, as the garage shows them
    std::vector<std::string> allBodyTexturesNames;       // its paints, see BodyTexture.h; the first one comes with it

    bool unlockAtStart = false; // everybody has it
    bool defaultHidden = false; // not shown until a server says so
    // How one gets it
    bool rewardCar = false;         // won as a reward
    bool orvanisCar = false;        // comes with the garage in the tower
    bool airplaneGarageCar = false; // with the one at the airport
    bool soccerGarageCar = false;   // with the one in the stadium

    bool isLocked = true; // the player doesn't have it; see doUnlocking()
    Ref<Object> carInstance;
    static inline Ref<Object> garageCar; // the model that stands in the garage

    const std::string& GetCarName() const { return carModelHIAsset; } // as "car_body_model" stores it
    bool IsLocked() const;                                            // by what is stored
    void Unlock();                                                    // for good

    /// Brings `isLocked` up to date, and who shows it. If the car stands here and is his, the player drives it next.
    void doUnlocking();

    std::string BodyLook() const; // its paint
    void NextBodyTexture();

    static std::string GetSelectedCarID(); // of the car that the player drives; "" when the garage doesn't know it

    void OnSelectItem();

    static void Describe(Description<CarInformations>& car);
    void OnEnable() override { doUnlocking(); }

private:
    std::string Key(std::string_view what) const { return carName + std::string(what); }
    bool MakeModel();
    std::string NextLook() const; // "": none
};

/// Shows a car's name and what it can do.
class CarInformationSetter : public Component {
public:
    Ref<class UILabel> name;
    Ref<class UIBar> handling, topSpeed, acceleration;

    void OnSelectItem(Object* item);

    static void Describe(Description<CarInformationSetter>& panel);
    void OnEnable() override;
};
