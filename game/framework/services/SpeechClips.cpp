/*
 * Finds the recorded speech of a text by the name under which the sound is stored. GetAudioClip()
 * has GetKeyWLang() build that name at once and leaves the lookup to a routine that TimerUtil
 * runs.
 */
#include "game/framework/services/SpeechClips.h"

#include "game/framework/services/ApplicationConfig.h"
#include "game/framework/services/TimerUtil.h"
#include "game/framework/text/Localization.h"
#include "platform/base/Base64.h"
#include "platform/base/Content.h"
#include "platform/base/Hash.h"
#include "platform/base/Unicode.h"

namespace framework {

void TextToSpeech::VoiceSettings::Describe(Description<VoiceSettings>& settings) {
    using S = VoiceSettings;
    settings.Fields<&S::stability, &S::similarity_boost, &S::style, &S::speed, &S::use_speaker_boost>();
}

void TextToSpeech::RequestBody::Describe(Description<RequestBody>& request) {
    request.Fields<&RequestBody::text, &RequestBody::model_id, &RequestBody::voice_settings>();
}

std::string TextToSpeech::GetMd5Hash(std::string_view input) {
    const std::string digits = Md5(input);
    std::string bytes;
    // Each pair of hex digits becomes one byte, "0a" the byte 10, so Base64 is made from the 16
    // bytes of the hash and not from its digits.
    for (std::size_t i = 0; i < digits.size(); i += 2) bytes += char(std::stoi(digits.substr(i, 2), nullptr, 16));
    return ToBase64(bytes);
}

std::string TextToSpeech::GetKeyWLang(std::string_view text) {
    // Counted in UTF-16, so 80 Arabic letters stay within the limit although they take 160 bytes
    // in UTF-8.
    const bool isLong = ToUtf16(text).size() > 100;
    return Text(ApplicationConfig::Instance().voiceModelName, '/', NameOf(Localization::CurrentLanguage()), '/',
                isLong ? Sha256(text) : std::string(text));
}

static Routine Load(std::string name, std::function<void(const SoundPtr&)> getClip) {
    // Waiting first means that getClip doesn't run before GetAudioClip() has returned, whether
    // there is a recording or not.
    co_await NextFrame();
    const bool isThere = Content::Has(Content::Kind::Sound, name); // most texts were never recorded
    if (getClip) getClip(isThere ? Audio::Find(name) : nullptr);
}

RoutineHandle TextToSpeech::GetAudioClip(std::string_view text, std::function<void(const SoundPtr&)> getClip) {
    // The name is fixed before the wait, so a change of language in between doesn't matter, and
    // the routine owns it, as the caller's text may be gone by then.
    return TimerUtil::CallRoutine(Load(GetKeyWLang(text), std::move(getClip)));
}

} // namespace framework
