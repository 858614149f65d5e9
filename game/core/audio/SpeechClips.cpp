/*
 * Speaks recorded texts and lowers the music meanwhile. Say() gets the recording through
 * GetAudioClip(), plays it once in the voice group and then restarts one tween, kept across
 * scenes, whose Apply() sets the music's volume. The recording's length becomes the tween's delay.
 */
#include "game/core/audio/SpeechClips.h"

#include "game/core/ApplicationConfig.h"
#include "game/core/audio/VolumeControl.h"
#include "game/core/scene/TimerUtil.h"
#include "game/core/text/Translations.h"
#include "platform/audio/Sound.h"
#include "platform/base/Content.h"
#include "platform/base/Hash.h"
#include "platform/base/Unicode.h"

static const Register<TweenMixerVolume> registerVolume;

std::string TextToSpeech::GetKeyWLang(std::string_view text) {
    // Counts UTF-16 units, so 100 still give the plain text and 101 the hash.
    const bool isLong = ToUtf16(text).size() > 100;
    return Text(ApplicationConfig::Instance().voiceModelName, '/', NameOf(Translations::CurrentLanguage()), '/',
                isLong ? Sha256(text) : std::string(text));
}

RoutineHandle TextToSpeech::GetAudioClip(std::string_view text, std::function<void(const SoundPtr&)> getClip) {
    // The name is made now, so a change of language before the call runs doesn't affect it.
    return TimerUtil::DelayFramesCall(1, [name = GetKeyWLang(text), getClip] {
        const bool isThere = Content::Has(Content::Kind::Sound, name); // most texts were never recorded
        getClip(isThere ? Audio::Find(name) : nullptr);
    });
}

/// Somebody speaks for so long. Whoever speaks last gives the music back.
static void HoldMusicDown(float seconds) {
    static Ref<Object> mixer;
    if (!mixer) {
        mixer = Object::Create("Mixer");
        mixer->KeepAcrossScenes();
    }
    TweenMixerVolume& music = mixer->GetOrAdd<TweenMixerVolume>();
    music.delay = seconds;
    music.SetEnabled(false);
    music.SetEnabled(true); // begins anew
}

void TextToSpeech::Say(std::string_view text) {
    GetAudioClip(text, [](const SoundPtr& speech) {
        // With the voice turned off the music isn't lowered either.
        if (!speech || Audio::Volume(Audio::Group::Voice) == 0) return;
        Audio::PlayOnce(speech, 1, Audio::Group::Voice);
        HoldMusicDown(speech->length);
    });
}

void TweenMixerVolume::Describe(Description<TweenMixerVolume>& tween) {
    tween.Base<UITween>();
    tween.Fields<&TweenMixerVolume::from, &TweenMixerVolume::to>();
}

void TweenMixerVolume::Apply(float part) {
    // At a chosen volume of 0.5, part 0 gives 0.175 with the default shares and part 1 gives 0.5.
    Audio::SetVolume(Audio::Group::Music, Settings::MusicVolume * std::lerp(from, to, part));
}
