/*
 * Brings the player's stored volumes into the mix and ties sound sources to them. Settings reads
 * the volumes; the volume components put their sources into the group of their kind and can bend
 * the pitch with the time scale. ControlAudioVolume works in two steps: OnCreate silences the
 * first source, and OnStart starts it once volumes, group and language are settled.
 */
#include "game/core/audio/VolumeControl.h"

#include "game/core/storage/PlayerPreferences.h"
#include "game/core/text/Translations.h"
#include "platform/audio/Sound.h"
#include "platform/base/Random.h"
#include "platform/scene/Object.h"
#include "platform/scene/Time.h"

static const Register<ControlAudioVolume> registerControlAudioVolume;
static const Register<ControlAudioVolumeJava> registerControlAudioVolumeJava;
static const Register<AudioLocalization> registerAudioLocalization;
static const Register<AdjustAudioOnStart> registerAdjustAudioOnStart;
static const Register<SoundRandom> registerSoundRandom;

void Settings::LoadVolumes() {
    MusicVolume = PlayerPrefsWrapper::GetFloat("MusicVolume", 0.5f);
    SFXVolume = PlayerPrefsWrapper::GetFloat("SFXVolume", 0.5f);
    VoiceVolume = PlayerPrefsWrapper::GetFloat("VoiceVolume", 0.5f);
    Audio::SetVolume(Audio::Group::Effects, SFXVolume);
    Audio::SetVolume(Audio::Group::Music, MusicVolume);
    Audio::SetVolume(Audio::Group::Voice, VoiceVolume);
    Audio::SetMasterVolume(PlayerPrefsWrapper::GetFloat("MasterVolum", 1));
}

void Settings::LoadVolumesOnce() {
    // The flag is set before reading, so later calls change nothing.
    if (!std::exchange(Initialized, true)) LoadVolumes();
}

void VolumeComponent::Describe(Description<VolumeComponent>& component) {
    using V = VolumeComponent;
    component.Fields<&V::audioType, &V::changePitch, &V::originalPitch, &V::minPitch, &V::maxPitch>();
}

void VolumeComponent::Join(AudioSource& source) const {
    // In the order of AudioType, whose value is the index.
    constexpr Audio::Group groups[] = {Audio::Group::Effects, Audio::Group::Music, Audio::Group::Voice};
    source.group = groups[int(audioType)];
}

void VolumeComponent::BendPitch(AudioSource& source) const {
    // The upper limit applies first, so minPitch wins if the two cross. With an original of 1 and
    // limits of 0.5 and 1, a time scale of 0.2 gives 0.5.
    if (changePitch) source.pitch = std::max(minPitch, std::min(originalPitch * Time::Scale(), maxPitch));
}

// ---- All sounds of an object ----

void ControlAudioVolume::Describe(Description<ControlAudioVolume>& component) { component.Base<VolumeComponent>(); }

void ControlAudioVolume::OnCreate() {
    first = object.Get<AudioSource>();
    if (!first) return;
    // Remembers whether it should play and takes that away, or the source could be heard before
    // OnStart has set its group and clip.
    playsAtStart = std::exchange(first->playOnEnable, false);
    first->Stop();
}

void ControlAudioVolume::OnStart() {
    Settings::LoadVolumesOnce();
    // All sources join the group, but only the first one has its pitch bent in OnFrame.
    for (const auto& component : object.Components())
        if (auto* source = dynamic_cast<AudioSource*>(component.get())) Join(*source);
    if (!playsAtStart || !first) return;
    first->playOnEnable = true;
    if (const auto* speech = object.Get<AudioLocalization>()) first->clip = speech->Spoken(first->clip);
    first->Play();
}

void ControlAudioVolume::OnFrame() {
    if (first) BendPitch(*first);
}

void AudioLocalization::Describe(Description<AudioLocalization>& speech) {
    speech.Fields<&AudioLocalization::languageCode>();
}

SoundPtr AudioLocalization::Spoken(const SoundPtr& usual) const {
    const LanguageCode language = Translations::CurrentLanguage();
    // A language that isn't listed keeps the usual sound, and so does a listed one whose sound
    // isn't found.
    if (!usual || std::ranges::find(languageCode, language) == languageCode.end()) return usual;
    const SoundPtr own = Audio::Find(Text(NameOf(language), '/', usual->name));
    return own ? own : usual;
}

// ---- One sound ----

void ControlAudioVolumeJava::Describe(Description<ControlAudioVolumeJava>& component) {
    component.Base<VolumeComponent>();
}

void ControlAudioVolumeJava::OnCreate() {
    source = object.Get<AudioSource>();
    if (!source) return;
    volume = source->volume;
    Join(*source);
}

void ControlAudioVolumeJava::OnFrame() {
    if (!source) return;
    // Written in each frame from the value read in OnCreate, so a volume set elsewhere on the
    // source doesn't last.
    source->volume = Time::Scale() == 0 ? 0 : volume;
    BendPitch(*source);
}

// ---- Others ----

void AdjustAudioOnStart::OnCreate() { Settings::LoadVolumes(); }

void SoundRandom::Describe(Description<SoundRandom>& component) {
    component.Fields<&SoundRandom::RandomStart, &SoundRandom::RandomEnd>();
}

void SoundRandom::OnFrame() {
    AudioSource* source = object.Get<AudioSource>();
    // nextSoundChange begins at 0, so the first switch comes as soon as the time is above 0.
    if (!source || Time::Now() <= nextSoundChange) return;
    source->mute = !source->mute;
    nextSoundChange = Time::Now() + Random::Between(RandomStart, RandomEnd);
}
