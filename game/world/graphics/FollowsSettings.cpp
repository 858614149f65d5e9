/*
 * Switches objects of a level on and off by the stored graphics settings. Each class only says in
 * Follow what its settings mean; the base calls that once at the start and again whenever
 * MobileSettings::changed is raised. Follow reads everything anew, so it may run any number of
 * times.
 */
#include "game/world/graphics/FollowsSettings.h"

#include "game/core/scene/Show.h"
#include "game/world/graphics/GraphicsSettings.h"

static const Register<CrowdEnable> registerCrowdEnable;
static const Register<MobileWeather> registerMobileWeather;
static const Register<MobileEnableReflections> registerMobileEnableReflections;
static const Register<GrassShader> registerGrassShader;

void FollowsSettings::OnStart() {
    Follow();
    MobileSettings::changed.Listen(*this, &FollowsSettings::Follow);
}

void CrowdEnable::Describe(Description<CrowdEnable>& crowd) {
    crowd.Fields<&CrowdEnable::low, &CrowdEnable::medium, &CrowdEnable::hard>();
}

void CrowdEnable::Follow() {
    // At 0.6 low and medium show, from 0.9 on all three; low stays even at 0.
    const float density = MobileSettings::CrowdDensity;
    Show(low, true);
    Show(medium, density >= 0.5f);
    Show(hard, density >= 0.9f);
}

void MobileWeather::Describe(Description<MobileWeather>& weather) { weather.Fields<&MobileWeather::go>(); }

void MobileWeather::Follow() { Show(go, MobileSettings::isWeather); }

void MobileEnableReflections::Follow() { object.SetActive(MobileSettings::isReflections); }

void GrassShader::Describe(Description<GrassShader>& grass) {
    grass.Fields<&GrassShader::grassHigh, &GrassShader::grassLow>();
}

void GrassShader::Follow() {
    Show(grassHigh, MobileSettings::isGrassShader);
    Show(grassLow, !MobileSettings::isGrassShader);
}
