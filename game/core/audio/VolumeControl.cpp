#include "game/core/audio/VolumeControl.h"

#include "game/core/storage/PlayerPreferences.h"
#include "platform/base/Random.h"
#include "platform/scene/Object.h"
#include "platform/scene/Time.h"

static const Register<ControlAudioVolume> registerControlAudioVolume;
static const Register<ControlAudioVolumeJava> registerControlAudioVolumeJava;
static const Register<AdjustAudioOnStart> registerAdjustAudioOnStart;
static const Register<SoundRandom> registerSoundRandom;

float Settings::Volume(AudioType type) {
    switch (type) {
    case AudioType::SFX: return SFXVolume;
    case AudioType::Music: return MusicVolume;
    case AudioType::Voice: return VoiceVolume;
    }
    return 0;
}

void Settings::LoadVolumes() {
    MusicVolume = PlayerPrefsWrapper::GetFloat("MusicVolume", 0.5f);
    SFXVolume = PlayerPrefsWrapper::GetFloat("SFXVolume", 0.5f);
    VoiceVolume = PlayerPrefsWrapper::GetFloat("VoiceVolume", 0.5f);
}

void Settings::LoadVolumesOnce() {
    if (!std::exchange(Initialized, true)) LoadVolumes();
}

void VolumeComponent::Describe(Description<VolumeComponent>& component) {
    using V = VolumeComponent;
    component.Fields<&V::audioType, &V::changePitch, &V::originalPitch, &V::minPitch, &V::maxPitch>();
}

void VolumeComponent::BendPitch(AudioSource& source) const {
    if (changePitch) source.pitch = std::max(minPitch, std::min(originalPitch * Time::Scale(), maxPitch));
}

// ---- All sounds of an object ----

void ControlAudioVolume::Describe(Description<ControlAudioVolume>& component) { component.Base<VolumeComponent>(); }

void ControlAudioVolume::OnCreate() {
    AudioSource* first = object.Get<AudioSource>();
    if (!first) return;
    playsAtStart = std::exchange(first->playOnEnable, false);
    first->Stop();
}

void ControlAudioVolume::OnStart() {
    Settings::LoadVolumesOnce();
    for (const auto& component : object.Components())
        if (auto* source = dynamic_cast<AudioSource*>(component.get())) audios.push_back({source, source->volume});
    SetVolume(Settings::Volume(audioType));
    if (!playsAtStart || audios.empty()) return;
    audios[0].source->playOnEnable = true;
    audios[0].source->Play();
}

void ControlAudioVolume::SetVolume(float masterVolume) {
    for (const Controlled& audio : audios)
        if (audio.source) audio.source->volume = audio.initVolume * masterVolume;
}

void ControlAudioVolume::OnFrame() {
    if (!audios.empty() && audios[0].source) BendPitch(*audios[0].source);
}

// ---- One sound ----

void ControlAudioVolumeJava::Describe(Description<ControlAudioVolumeJava>& component) {
    component.Base<VolumeComponent>();
}

void ControlAudioVolumeJava::OnCreate() {
    source = object.Get<AudioSource>();
    if (!source) return;
    initVolume = source->volume;
    SetVolume(Settings::Volume(audioType));
}

void ControlAudioVolumeJava::Apply() {
    if (source) source->volume = Time::Scale() == 0 ? 0 : volume * initVolume;
}

void ControlAudioVolumeJava::SetVolume(float masterVolume) {
    volume = masterVolume;
    Apply();
}

void ControlAudioVolumeJava::ChangeInitVolume(float newVolume) {
    initVolume = newVolume;
    Apply();
}

void ControlAudioVolumeJava::OnFrame() {
    if (!source) return;
    const bool isPaused = Time::Scale() == 0;
    if (isPaused || wasPaused) Apply();
    wasPaused = isPaused;
    BendPitch(*source);
}

// ---- Others ----

void AdjustAudioOnStart::OnCreate() { Settings::LoadVolumes(); }

void SoundRandom::Describe(Description<SoundRandom>& component) {
    component.Fields<&SoundRandom::RandomStart, &SoundRandom::RandomEnd>();
}

void SoundRandom::OnFrame() {
    AudioSource* source = object.Get<AudioSource>();
    if (!source || Time::Now() <= nextSoundChange) return;
    source->mute = !source->mute;
    nextSoundChange = Time::Now() + Random::Between(RandomStart, RandomEnd);
}
