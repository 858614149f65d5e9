#include "game/cars/physics/CarSettings.h"

static const Register<CarSettings> registerCarSettings;

namespace {

struct AxleInfo {
    const char* name;
    float motorBalance, motorForceFactor; // two driven wheels push twice as hard, so that all cars pull alike
};
constexpr AxleInfo Axles[] = {{"front", 0, 2}, {"rear", 1, 2}, {"4x4", 0.5f, 1}};

struct StabilizerInfo {
    const char* name;
    float antiRoll;
};
constexpr StabilizerInfo Stabilizers[] = {{"", 0}, {"Offroad", 0.25f}, {"Comfort", 0.8f}, {"Sport", 1}, {"none", 0}};

} // namespace

void CarSettings::Describe(Description<CarSettings>& settings) {
    using S = CarSettings;
    settings.Fields<&S::description, &S::hasABS, &S::hasTC, &S::hasESP, &S::abs, &S::tc, &S::esp, &S::espLevel,
                    &S::mainTractionAxle, &S::tractionAxle, &S::hasTractionModes, &S::mainStabilizerMode,
                    &S::stabilizerMode, &S::hasVariableStabilizer, &S::stabilizerFactor, &S::externalInput,
                    &S::serviceMode>();
}

void CarSettings::OnStart() {
    m_Car = object.Get<CarControl>();
    m_ExternalInput = object.Get<CarExternalInput>();
    if (m_Car) m_Car->isTuned.Listen(*this, &CarSettings::Help);
    OnFrame();
}

void CarSettings::OnFrame() {
    if (m_ExternalInput && !serviceMode) m_ExternalInput->SetEnabled(externalInput);
}

void CarSettings::Help(CarTuning& car) {
    if (serviceMode) return;
    abs = abs && hasABS;
    tc = tc && hasTC;
    esp = esp && hasESP;
    car.autoMotorMax |= tc;
    car.autoBrakeMax |= abs && !bypassABS;
    car.autoSteerLevel *= esp ? espLevel : 0;

    ChooseAxle();
    car.motorBalance = Axles[tractionAxle].motorBalance;
    car.motorForceFactor *= Axles[tractionAxle].motorForceFactor;

    if (!hasVariableStabilizer) stabilizerMode = mainStabilizerMode;
    if (stabilizerMode < Automatic) stabilizerMode = None;
    if (stabilizerMode > None) stabilizerMode = Automatic;
    car.antiRollLevel *= Stabilizers[StabilizerInUse()].antiRoll * stabilizerFactor;
}

void CarSettings::ChooseAxle() {
    mainTractionAxle = std::clamp(mainTractionAxle, int(Front), int(All));
    if (hasTractionModes == 2) tractionAxle = tractionAxle > All ? Front : tractionAxle < Front ? All : tractionAxle;
    else if (hasTractionModes != 1 || tractionAxle > All) tractionAxle = mainTractionAxle;
    else if (tractionAxle != mainTractionAxle) tractionAxle = All;
}

int CarSettings::StabilizerInUse() const {
    const float speed = m_Car ? m_Car->Speed() : 0;
    return stabilizerMode != Automatic ? stabilizerMode : speed < 3.25f ? Offroad : speed < 19.5f ? Comfort : Sport;
}

std::string CarSettings::getStabilizerModeStr() const {
    return Stabilizers[stabilizerFactor == 0 ? None : StabilizerInUse()].name;
}

std::string CarSettings::getTractionAxleStr() const { return Axles[tractionAxle].name; }
