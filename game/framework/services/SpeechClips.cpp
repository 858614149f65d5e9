#include "game/framework/services/SpeechClips.h"

#include "game/framework/services/ApplicationConfig.h"
#include "game/framework/services/TimerUtil.h"
#include "game/framework/text/Localization.h"
#include "platform/base/Content.h"
#include "platform/base/Hash.h"
#include "platform/base/Unicode.h"

namespace framework {

std::string TextToSpeech::GetKeyWLang(std::string_view text) {
    const bool isLong = ToUtf16(text).size() > 100;
    return Text(ApplicationConfig::Instance().voiceModelName, '/', NameOf(Localization::CurrentLanguage()), '/',
                isLong ? Sha256(text) : std::string(text));
}

static Routine Load(std::string name, std::function<void(const SoundPtr&)> getClip) {
    co_await NextFrame();
    const bool isThere = Content::Has(Content::Kind::Sound, name); // most texts were never recorded
    if (getClip) getClip(isThere ? Audio::Find(name) : nullptr);
}

RoutineHandle TextToSpeech::GetAudioClip(std::string_view text, std::function<void(const SoundPtr&)> getClip) {
    return TimerUtil::CallRoutine(Load(GetKeyWLang(text), std::move(getClip)));
}

} // namespace framework
