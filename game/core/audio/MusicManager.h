#pragma once

#include "platform/scene/Component.h"

#include <string>
#include <vector>

class AudioSource;
class RadioChanger;

/// Plays one piece after the other, in any order, from the list that suits what the player does. Where there is a radio,
/// which he can turn off, that one plays a piece for the occasion and returns to its own when this is gone.
class MusicManager final : public Component {
public:
    enum class MusicType { None, LevelMusic, MenuMusic, StoryMusic };

    MusicType first = MusicType::MenuMusic;
    std::vector<std::string> levelMusics, menueMusics, storyMusic; // names of sounds

    void Play(MusicType type); // what plays already goes on
    void Init() { Play(first); }

    static void Describe(Description<MusicManager>& music);
    void OnCreate() override;
    void OnDestroy() override;

private:
    Routine PlayList(std::vector<std::string> list);

    MusicType currentType = MusicType::None;
    Ref<AudioSource> source;
    Ref<RadioChanger> radio; // that plays for it
};
