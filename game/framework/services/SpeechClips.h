#pragma once

#include "platform/audio/Audio.h"
#include "platform/scene/Routine.h"

#include <functional>
#include <string>

namespace framework {

/// Texts as recorded speech. The recordings are sounds of the content, named after the voice, the language and the
/// text: sounds/Narrator/EN/Turn left.ogg.
class TextToSpeech {
public:
    /// What a text-to-speech service is told when a recording is made.
    struct VoiceSettings {
        float stability = 0, similarity_boost = 0, style = 0, speed = 0;
        bool use_speaker_boost = false;

        static void Describe(Description<VoiceSettings>& settings);
    };
    struct RequestBody {
        std::string text, model_id = "eleven_multilingual_v2";
        VoiceSettings voice_settings = {};

        static void Describe(Description<RequestBody>& request);
    };

    /// Hands over the recording in a later frame; none when there isn't any.
    static RoutineHandle GetAudioClip(std::string_view text, std::function<void(const SoundPtr&)> getClip);

    /// Its name. A text of more than 100 letters is there under its Sha256.
    static std::string GetKeyWLang(std::string_view text);

    static std::string GetMd5Hash(std::string_view input); // in Base64
};

} // namespace framework
