/*
 * Stores what the player picks on the graphics page and turns it into the Quality that the display
 * draws with. A handler writes its value first, then ShowChoice notes that he has chosen and calls
 * ApplyNow, which reads the stored values again and raises changed. That event also brings the
 * page up to date while it is open.
 */
#include "game/world/graphics/GraphicsSettings.h"

#include "game/world/graphics/PictureQuality.h"
#include "platform/render/Display.h"
#include "platform/ui/UIControls.h"

static const Register<MobileSettings> registerMobileSettings;

// ---- The page ----

void MobileSettings::Describe(Description<MobileSettings>& page) {
    using M = MobileSettings;
    page.Fields<&M::motionBlur, &M::bloom, &M::sunShaft, &M::reflections, &M::weather, &M::damageSparks,
                &M::grassShader, &M::hdLightmap, &M::mirror, &M::fullScreen>();
    page.Fields<&M::rizidSmoke, &M::crowdDensity, &M::qualities>();
    page.Messages<&M::OnMotionBlur, &M::OnBloom, &M::OnSunShaft, &M::OnReflections, &M::OnWeather, &M::OnDamageSpark,
                  &M::OnGrassShader, &M::OnHDLightmap, &M::OnMirror>();
    page.Messages<&M::OnRizidSmokeChange, &M::OnCrowdDensityChange, &M::ChooseQuality, &M::OnFullScreen>();
}

void MobileSettings::OnEnable() {
    changed.ListenWhileRunning(*this, &MobileSettings::ShowPresent); // the machine may need a plainer picture meanwhile
    // The page doesn't listen while it is closed, so it must catch up here.
    ShowPresent();
}

/// Nobody hears of the values that are set here, for they are no choice of the player's.
void MobileSettings::ShowPresent() {
    const std::pair<Ref<UICheckbox>&, const Stored<bool>&> switches[] = {
        {motionBlur, isMotionBlur},   {bloom, isBloom},           {sunShaft, isSunShaft},
        {reflections, isReflections}, {weather, isWeather},       {damageSparks, isDamageSpark},
        {grassShader, isGrassShader}, {hdLightmap, isHDLightmap}, {mirror, isMirror},
    };
    for (const auto& [box, stored] : switches)
        if (box) box->isChecked = stored;

    const std::pair<Ref<UISlider>&, float> sliders[] = {
        {rizidSmoke, RizidSmoke},
        {crowdDensity, CrowdDensity},
    };
    for (const auto& [slider, value] : sliders)
        if (slider) slider->value = value;
    MarkQuality();
}

/// A key switches the full screen, too.
void MobileSettings::OnFrame() {
    const Display* const display = Display::Current();
    if (fullScreen) fullScreen->isChecked = display && display->IsFullScreen();
}

void MobileSettings::Choose(const Stored<bool>& which, bool on) {
    which = on;
    ShowChoice();
}

void MobileSettings::ChooseEffect(const Stored<bool>& which, bool on) {
    // This must come first: on a first choice ShowChoice sets effectsFollow to true, which would
    // undo the false below. If weather is touched first, the effects go on following the machine
    // until one of them is touched.
    Choose(which, on);
    effectsFollow = false;
}

void MobileSettings::ShowChoice() {
    // Asked before hasChosen becomes 1, so only the first choice gets here. Choosing "auto" sets
    // it back to 0, and the next choice counts as the first again.
    if (hasChosen == 0) effectsFollow = true;
    hasChosen = 1;
    SettingsApply::ApplyNow();
}

void MobileSettings::OnFullScreen(bool on) {
    Display* const display = Display::Current();
    // The display can only be toggled here, so a value that it already has must do nothing.
    if (display && display->IsFullScreen() != on) display->ToggleFullScreen();
}

void MobileSettings::OnRizidSmokeChange(float amount) {
    RizidSmoke = amount;
    ShowChoice();
}

void MobileSettings::OnCrowdDensityChange(float amount) {
    CrowdDensity = amount;
    ShowChoice();
}

void MobileSettings::ChooseQuality(std::string name) { PictureQuality::Choose(name); }

void MobileSettings::MarkQuality() {
    if (!qualities) return;
    const std::string chosen = PictureQuality::Chosen();
    // The buttons' object names are compared with the stored name, so they must match it exactly.
    // "auto" stays marked whichever step is in use.
    for (const Object* button : qualities->Children()) UIPlate::ShowChosen(*button, button->name == chosen);
}

// ---- The picture ----

static Quality WantedQuality() {
    Quality quality = Quality::Named(PictureQuality::Present());
    // A fixed quality holds as a whole, and the player's switches don't alter it.
    if (!PictureQuality::fixed.empty()) return quality;
    quality.bloom = MobileSettings::isBloom;
    quality.motionBlur = MobileSettings::isMotionBlur;
    quality.sunShafts = MobileSettings::isSunShaft;
    quality.reflections = quality.mirrors = MobileSettings::isReflections;
    // This only adds: a step that has postProcess keeps it with all three effects off.
    quality.postProcess |= quality.bloom || quality.motionBlur || quality.sunShafts;
    // A step with size 1024 and 9 taps becomes 2048 and 9 with the switch on, 1024 and 4 with it
    // off.
    if (MobileSettings::isHDLightmap) {
        quality.shadowSize = std::max(quality.shadowSize, 2048);
        quality.shadowTaps = 9;
    } else {
        quality.shadowTaps = std::min(quality.shadowTaps, 4);
    }
    return quality;
}

void SettingsApply::ApplyNow() {
    // Set before the event, so that listeners find the new quality; they are told even without a
    // display.
    if (Display* const display = Display::Current()) display->quality = WantedQuality();
    MobileSettings::changed.Raise();
}
