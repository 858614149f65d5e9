#include "game/core/audio/SpeechClips.h"

#include "game/core/ApplicationConfig.h"
#include "game/core/scene/TimerUtil.h"
#include "game/core/text/Translations.h"
#include "platform/base/Content.h"
#include "platform/base/Hash.h"
#include "platform/base/Unicode.h"

std::string TextToSpeech::GetKeyWLang(std::string_view text) {
    const bool isLong = ToUtf16(text).size() > 100;
    return Text(ApplicationConfig::Instance().voiceModelName, '/', NameOf(Translations::CurrentLanguage()), '/',
                isLong ? Sha256(text) : std::string(text));
}

RoutineHandle TextToSpeech::GetAudioClip(std::string_view text, std::function<void(const SoundPtr&)> getClip) {
    return TimerUtil::DelayFramesCall(1, [name = GetKeyWLang(text), getClip] {
        const bool isThere = Content::Has(Content::Kind::Sound, name); // most texts were never recorded
        getClip(isThere ? Audio::Find(name) : nullptr);
    });
}

void TextToSpeech::Say(std::string_view text) {
    GetAudioClip(text, [](const SoundPtr& speech) {
        if (speech) Audio::PlayOnce(speech, 1, Audio::Group::Voice);
    });
}
