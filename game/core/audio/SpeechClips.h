#pragma once

#include "platform/audio/Audio.h"
#include "platform/scene/Routine.h"
#include "platform/ui/UITween.h"

#include <functional>
#include <string>

/// Texts as recorded speech. The recordings are sounds of the content, named after the voice, the player's language and
/// the text: sounds/Narrator/AR/Last lap.ogg. A line in content/make/speech.py makes one.
class TextToSpeech {
public:
    static void Say(std::string_view text); // nothing when it wasn't recorded

    /// Hands over the recording in a later frame; none when there isn't any.
    static RoutineHandle GetAudioClip(std::string_view text, std::function<void(const SoundPtr&)> getClip);

    /// Its name. A text of more than 100 letters is there under its Sha256.
    static std::string GetKeyWLang(std::string_view text);
};

/// Music that has made way for somebody who speaks comes back softly. Both are shares of the volume that the player has
/// chosen.
class TweenMixerVolume final : public UITween {
public:
    float from = 0.35f, to = 1;

    static void Describe(Description<TweenMixerVolume>& tween);

protected:
    void Apply(float part) override;
};
