#include "game/cars/physics/CarSettings.h"

static const Register<CarSettings> registerCarSettings;

namespace {

struct AxleInfo {
    const char* name;
    float motorBalance, motorForceFactor; // two driven wheels push twice as hard, so that all cars pull alike
};
constexpr AxleInfo Axles[] = {{"front", 0, 2}, {"rear", 1, 2}, {"4x4", 0.5f, 1}};

// Anti-roll by mode
constexpr float OffroadLevel = 0.25f, ComfortLevel = 0.8f, SportLevel = 1;

float LevelAtSpeed(float speed) { return speed < 3.25f ? OffroadLevel : speed < 19.5f ? ComfortLevel : SportLevel; }

} // namespace

void CarSettings::Describe(Description<CarSettings>& settings) {
    using S = CarSettings;
    settings.Fields<&S::description, &S::hasABS, &S::hasTC, &S::hasESP, &S::abs, &S::tc, &S::esp, &S::espLevel,
                    &S::mainTractionAxle, &S::tractionAxle, &S::hasTractionModes, &S::mainStabilizerMode,
                    &S::stabilizerMode, &S::hasVariableStabilizer, &S::stabilizerFactor, &S::externalInput>();
}

void CarSettings::OnStart() {
    m_Car = object.Get<CarControl>();
    m_ExternalInput = object.Get<CarExternalInput>();
    if (m_ExternalInput) m_ExternalInput->SetEnabled(externalInput);
}

void CarSettings::OnFrame() {
    if (serviceMode || !m_Car) return;
    abs = abs && hasABS;
    tc = tc && hasTC;
    esp = esp && hasESP;
    m_Car->autoMotorMax = tc;
    m_Car->autoBrakeMax = abs && !bypassABS;
    m_Car->autoSteerLevel = esp ? espLevel : 0;
    ChooseAxle();
    ChooseStabilizer();
    if (m_ExternalInput) m_ExternalInput->SetEnabled(externalInput);
}

void CarSettings::ChooseAxle() {
    if (hasTractionModes >= 3) hasTractionModes = 0;
    if (hasTractionModes == 0) {
        tractionAxle = mainTractionAxle = std::clamp(mainTractionAxle, int(Front), int(All));
    } else if (hasTractionModes == 1) {
        if (tractionAxle > All) tractionAxle = mainTractionAxle;
        else if (tractionAxle != mainTractionAxle) tractionAxle = All;
    } else {
        tractionAxle = tractionAxle > All ? Front : tractionAxle < Front ? All : tractionAxle; // counted round
    }
    if (tractionAxle < Front || tractionAxle > All) return;
    m_Car->motorBalance = Axles[tractionAxle].motorBalance;
    m_Car->motorForceFactor = Axles[tractionAxle].motorForceFactor;
}

void CarSettings::ChooseStabilizer() {
    if (!hasVariableStabilizer) stabilizerMode = mainStabilizerMode;
    if (stabilizerMode < Automatic) stabilizerMode = None;
    if (stabilizerMode > None) stabilizerMode = Automatic;
    const float levels[] = {LevelAtSpeed(m_Car->Speed()), OffroadLevel, ComfortLevel, SportLevel, 0};
    m_Car->antiRollLevel = levels[stabilizerMode] * stabilizerFactor;
}

std::string CarSettings::getStabilizerModeStr() const {
    if (stabilizerFactor == 0 || stabilizerMode < Automatic || stabilizerMode >= None) return "none";
    constexpr const char* names[] = {"", "Offroad", "Comfort", "Sport"};
    if (stabilizerMode != Automatic) return names[stabilizerMode];
    const float level = m_Car ? m_Car->antiRollLevel / stabilizerFactor : 0;
    return level < OffroadLevel ? "none" : level < ComfortLevel ? "Offroad" : level < SportLevel ? "Comfort" : "Sport";
}

std::string CarSettings::getTractionAxleStr() const {
    return tractionAxle < Front || tractionAxle > All ? "?" : Axles[tractionAxle].name;
}
