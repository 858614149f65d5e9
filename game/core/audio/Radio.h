#pragma once

#include "platform/audio/AudioSource.h"
#include "platform/scene/Only.h"

/// How fast music plays: slow motion makes it deeper, but not behind a result, which is slow for as long as one reads it.
float MusicPace();

/// The music of a scene. Its button leads from playing to playing this one over and over, to silence, and on to the
/// next track; where the player left it is remembered. While a car's stereo plays instead, it stops that. Belongs beside
/// an AudioSource and a ControlAudioVolume for music.
class RadioChanger final : public Component {
public:
    static inline Only<RadioChanger> instance;

    std::vector<std::string> audios;   // names of sounds
    int defaultTrack = 0;              // until the player has chosen
    std::string key = "SelectedRadio"; // under which the track is kept; scenes with other ones need their own
    float thisPitch = 1;

    void OnClick();
    void Mute(const AudioSource& music);      // while that plays; its object gets "StopSong" from the button
    void PlayInstead(std::string_view sound); // for an occasion, unless the player wants silence
    void GoOn();                              // after that, where the player left it
    bool Plays(const std::vector<std::string>& sounds) const; // one of them, now
    std::string Icon() const;                 // a sprite for what it does now
    std::string Says() const;                 // the same in words

    static void Describe(Description<RadioChanger>& radio);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnFrame() override;

private:
    enum class State { Playing, Looping, Muted };

    void Set(State next);
    void Play(int track);
    int Next(int track) const { return track + 1 < int(audios.size()) ? track + 1 : 0; }

    bool IsMuted() const { return state == State::Muted || (louder && louder->IsPlaying()); }

    State state = State::Playing;
    Ref<const AudioSource> louder;
    bool isAway = false; // it plays something for an occasion
    int selected = -1;
};
