/*
 * Plays a scene's tracks one after the other and lets one button switch between playing, repeating
 * and silence. OnStart restores the stored state and track, OnFrame moves on when the source has
 * stopped with a clip in it, and OnClick goes to the next state. Tracks start through Play(),
 * which keeps selected, the clip and isAway in step. PlayInstead() borrows the same source without
 * touching selected, so GoOn() can return to it.
 */
#include "game/core/audio/Radio.h"

#include "game/core/Playing.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "platform/audio/Sound.h"
#include "platform/scene/Scene.h"

static const Register<RadioChanger> registerRadioChanger;

float MusicPace() {
    const Playing& game = Playing::Now();
    // A replay or a paused game follows the time scale even when the game is over.
    const bool isAtResult = game.isGameOver && !game.IsReplay && !game.gamePaused;
    return isAtResult ? 1 : Time::Scale();
}

void RadioChanger::Describe(Description<RadioChanger>& radio) {
    using R = RadioChanger;
    radio.Fields<&R::audios, &R::defaultTrack, &R::key, &R::thisPitch>();
    radio.Messages<&R::OnClick>();
}

// Who wants silence wants it in the garage and in levels.
static constexpr Stored<int> isMuted{"SelectedRadio_Mute"}, isLooping{"SelectedRadio_Loop"};

void RadioChanger::OnStart() {
    // Silence wins over repeating; Set() stores the two so that at most one of them is true.
    state = isMuted == 1 ? State::Muted : isLooping == 1 ? State::Looping : State::Playing;
    selected = PlayerPrefsWrapper::GetInt(key, defaultTrack);
    if (state != State::Muted) Play(selected);
}

void RadioChanger::OnFrame() {
    AudioSource& source = *object.Get<AudioSource>();
    source.pitch = thisPitch * MusicPace();
    source.loop = state == State::Looping || audios.size() == 1;
    // A clip that has run out leaves the source stopped, and that starts the next one, also after
    // an occasion's piece without GoOn(). Without a clip nothing is tried again in each frame.
    if (IsMuted() || !source.clip || source.IsPlaying()) return;
    Play(state == State::Looping ? selected : Next(selected));
    PlayerPrefsWrapper::SetInt(key, selected);
}

void RadioChanger::OnClick() {
    if (louder && louder->IsPlaying()) { // that is the music he hears
        louder->object.Send("StopSong");
        return;
    }
    if (state == State::Playing) return Set(State::Looping);
    if (state == State::Looping) return Set(State::Muted);
    Set(State::Playing);
    // After silence comes the next track: of three, 2 leads to 0.
    Play(Next(selected));
    PlayerPrefsWrapper::SetInt(key, selected);
}

void RadioChanger::Mute(const AudioSource& music) {
    louder = &music;
    object.Get<AudioSource>()->Stop();
}

void RadioChanger::PlayInstead(std::string_view sound) {
    const SoundPtr clip = Audio::Find(sound);
    if (IsMuted() || !clip) return;
    AudioSource& source = *object.Get<AudioSource>();
    source.Stop();
    source.clip = clip;
    source.Play();
    isAway = true;
}

void RadioChanger::GoOn() {
    if (isAway && !IsMuted()) Play(selected);
}

bool RadioChanger::Plays(const std::vector<std::string>& sounds) const {
    const AudioSource& source = *object.Get<AudioSource>();
    return source.IsPlaying() && std::ranges::find(sounds, source.clip->name) != sounds.end();
}

void RadioChanger::Set(State next) {
    state = next;
    isMuted = state == State::Muted;
    isLooping = state == State::Looping;
    if (state == State::Muted) object.Get<AudioSource>()->Stop();
}

/// Tracks that can't be read are passed over. Silence when there are no others, or when the number is none of them.
void RadioChanger::Play(int track) {
    AudioSource& source = *object.Get<AudioSource>();
    source.Stop();
    source.clip = nullptr;
    isAway = false;
    selected = track;
    // The number stays in selected; Next() makes 0 of -1 or of one past the end.
    if (track < 0 || track >= int(audios.size())) return;
    // Each track gets one try: of three, starting at 1, the order is 1, 2, 0, so a list with
    // nothing readable ends, too.
    for (std::size_t tried = 0; tried < audios.size() && !source.clip; ++tried) {
        if (tried > 0) selected = Next(selected);
        source.clip = Audio::Find(audios[std::size_t(selected)]);
    }
    if (source.clip && !IsMuted()) source.Play();
}

std::string RadioChanger::Icon() const {
    if (state == State::Looping && !IsMuted()) return "music_loop";
    const bool isPlaying = !IsMuted() && object.Get<AudioSource>()->clip;
    if (IsGarage(Scene::Name())) return isPlaying ? "music" : "music_off";
    return isPlaying ? "MusicIcon" : "MuteIcon";
}

std::string RadioChanger::Says() const {
    if (state != State::Muted && IsMuted()) return Translations::Get("The car's stereo is playing");
    constexpr const char* states[] = {"Music on", "This piece repeats", "Music off"};
    return Translations::Get(states[int(state)]);
}
