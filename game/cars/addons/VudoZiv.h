#pragma once

#include "platform/audio/AudioSource.h"

/// A car's stereo: a tap on it plays the next song, another one stops the music. Belongs on an object with an
/// AudioSource and something to tap.
class VudoZiv : public Component {
public:
    std::vector<std::string> audios; // names of sounds
    int defaultTrack = 0;            // until the player has chosen
    Ref<Object> speaker;             // shown while it plays

    void OnPress(bool isPressed);
    void ChangeSong();
    void StopSong() { PlaySong("NOMUSIC"); }
    void PlaySong(const std::string& name);

    static void Describe(Description<VudoZiv>& stereo);
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<AudioSource> source;
};
