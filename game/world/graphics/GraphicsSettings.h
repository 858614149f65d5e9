#pragma once

#include "game/core/storage/Stored.h"
#include "platform/scene/Event.h"
#include "platform/scene/Object.h"

class UICheckbox;
class UISlider;

/// The graphics settings: what the player wants to see, and the page where he chooses it. Until he has touched one,
/// QualityManager sets them as the machine allows.
class MobileSettings : public Component {
public:
    static constexpr Stored<bool> isMotionBlur{"MotionBlur"}, isBloom{"BloomBokeh"}, isSunShaft{"SunShaft"},
        isReflections{"Reflections"}, isWeather{"OnWeather"}, isDamageSpark{"DamageSpark"},
        isGrassShader{"GrassShader"}, isHDLightmap{"HDLightmap"}, isMirror{"RearMirror"};
    static constexpr Stored<float> RizidSmoke{"RizidSmoke", 0.5f}, CrowdDensity{"CrowdDensity"};

    /// Whether the player has chosen any of them; else the machine decides about all.
    static constexpr Stored<int> hasChosen{"MobileSettingApply"};

    /// Whether the machine goes on deciding about those that a PictureQuality stands for: the player has only chosen others.
    static constexpr Stored<bool> effectsFollow{"EffectsFollow"};

    /// Raised when one of them may have changed, so that the level shows it at once.
    static inline Event<> changed;

    // ---- The page ----
    Ref<UICheckbox> motionBlur, bloom, sunShaft, reflections, weather, damageSparks, grassShader, hdLightmap, mirror,
        fullScreen;
    Ref<UISlider> rizidSmoke, crowdDensity;
    Ref<Object> qualities; // buttons with the names of Quality, and "auto"

    void OnMotionBlur(bool on) { ChooseEffect(isMotionBlur, on); }
    void OnBloom(bool on) { ChooseEffect(isBloom, on); }
    void OnSunShaft(bool on) { ChooseEffect(isSunShaft, on); }
    void OnReflections(bool on) { ChooseEffect(isReflections, on); }
    void OnWeather(bool on) { Choose(isWeather, on); }
    void OnDamageSpark(bool on) { Choose(isDamageSpark, on); }
    void OnGrassShader(bool on) { Choose(isGrassShader, on); }
    void OnHDLightmap(bool on) { ChooseEffect(isHDLightmap, on); }
    void OnMirror(bool on) { Choose(isMirror, on); }
    void OnFullScreen(bool on);
    void OnRizidSmokeChange(float amount);
    void OnCrowdDensityChange(float amount);
    void ChooseQuality(std::string name); // of Quality, or "auto"

    static void Describe(Description<MobileSettings>& page);
    void OnEnable() override;
    void OnFrame() override;

private:
    static void Choose(const Stored<bool>& which, bool on);
    static void ChooseEffect(const Stored<bool>& which, bool on);
    static void ShowChoice(); // which the machine no longer changes
    void ShowPresent();       // on the page
    void MarkQuality();
};

/// Shows the world as the player wants it, from the next frame on.
struct SettingsApply {
    static void ApplyNow();
};
