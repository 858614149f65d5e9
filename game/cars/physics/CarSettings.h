#pragma once

#include "game/cars/physics/CarExternalInput.h"

/// A car's driving aids and which wheels are driven, as its driver has switched them.
class CarSettings : public Component {
public:
    std::string description;

    bool hasABS = true, hasTC = true, hasESP = true; // what the car offers: anti-lock, traction control, steering limit
    bool abs = true, tc = true, esp = true;          // what is switched on
    bool bypassABS = false;                          // suspended for a while
    float espLevel = 1;                              // share of the steering limit; drift cars about 0.3

    enum Axle { Front, Rear, All };
    int mainTractionAxle = Rear; // the car's own
    int tractionAxle = Front;    // in use
    int hasTractionModes = 1;    // 0: only its own, 1: its own or all four, 2: any

    enum Stabilizer { Automatic, Offroad, Comfort, Sport, None };
    int mainStabilizerMode = Automatic;
    int stabilizerMode = Automatic;
    bool hasVariableStabilizer = false; // the driver may choose the mode
    float stabilizerFactor = 1;

    bool externalInput = true; // its CarExternalInput drives, when it has one
    bool serviceMode = false;  // keeps its hands off a car that is measured

    std::string getStabilizerModeStr() const;
    std::string getTractionAxleStr() const;

    static void Describe(Description<CarSettings>& settings);
    void OnStart() override;
    void OnFrame() override;

private:
    void Help(CarTuning& car);
    void ChooseAxle();
    int StabilizerInUse() const;

    Ref<CarControl> m_Car;
    Ref<CarExternalInput> m_ExternalInput;
};
