#pragma once

#include "platform/audio/Audio.h"
#include "platform/scene/Routine.h"

#include <functional>
#include <string>

namespace framework {

/// Texts as recorded speech. The recordings are sounds of the content, named after the voice, the language and the text:
/// sounds/Narrator/EN/Turn left.ogg.
class TextToSpeech {
public:
    /// Hands over the recording in a later frame; none when there isn't any.
    static RoutineHandle GetAudioClip(std::string_view text, std::function<void(const SoundPtr&)> getClip);

    /// Its name. A text of more than 100 letters is there under its Sha256.
    static std::string GetKeyWLang(std::string_view text);
};

} // namespace framework
