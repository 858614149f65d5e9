#pragma once

#include "game/core/text/Languages.h"
#include "platform/audio/AudioSource.h"

enum class AudioType { SFX, Music, Voice };

/// The volumes that the player chose, from 0 to 1. The mix of all sounds follows them.
class Settings {
public:
    static inline bool Initialized = false; // the volumes were read from the player's data
    static inline float SFXVolume = 0, MusicVolume = 0, VoiceVolume = 0;

    static void LoadVolumes(); // of the current player, into the mix, too
    static void LoadVolumesOnce();
};

/// What both volume components share: the kind of sound, whose volume the player chooses, and a pitch that bends with
/// slow motion.
class VolumeComponent : public Component {
public:
    AudioType audioType = AudioType::SFX;
    bool changePitch = false;
    float originalPitch = 1, minPitch = 1, maxPitch = 1;

    static void Describe(Description<VolumeComponent>& component);

protected:
    void Join(AudioSource& source) const; // to its group
    void BendPitch(AudioSource& source) const;
};

/// The languages in which the sound beside it is spoken, too: then "AR/welcome" takes the place of "welcome".
class AudioLocalization final : public Component {
public:
    std::vector<LanguageCode> languageCode;

    SoundPtr Spoken(const SoundPtr& usual) const; // in the player's language

    static void Describe(Description<AudioLocalization>& speech);
};

/// Makes all sounds of its object one kind. The first one is held back until then.
class ControlAudioVolume final : public VolumeComponent {
public:
    static void Describe(Description<ControlAudioVolume>& component);

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<AudioSource> first;
    bool playsAtStart = false;
};

/// The same for one sound, which is silent while time stands still.
class ControlAudioVolumeJava final : public VolumeComponent {
public:
    static void Describe(Description<ControlAudioVolumeJava>& component);

    void OnCreate() override;
    void OnFrame() override;

private:
    Ref<AudioSource> source;
    float volume = 1; // while time goes on
};

/// Reads the player's volumes as soon as its object is there. Belongs into the first scene.
class AdjustAudioOnStart final : public Component {
public:
    static void Describe(Description<AdjustAudioOnStart>&) {}

    void OnCreate() override;
};

/// Mutes and unmutes a sound at random.
class SoundRandom final : public Component {
public:
    float RandomStart = 10, RandomEnd = 20; // seconds between two changes

    static void Describe(Description<SoundRandom>& component);

    void OnFrame() override;

private:
    double nextSoundChange = 0;
};
