#pragma once

#include "platform/scene/Component.h"

#include <string>
#include <vector>

class AudioSource;

/// Plays one piece after the other, in any order, from the list that suits what the player does. For scenes without a
/// radio.
class MusicManager final : public Component {
public:
    enum class MusicType { None, LevelMusic, MenuMusic, StoryMusic };

    std::vector<std::string> levelMusics, menueMusics, storyMusic; // names of sounds

    void Play(MusicType type); // what plays already goes on
    void Init() { Play(MusicType::MenuMusic); }

    static void Describe(Description<MusicManager>& music);
    void OnCreate() override;

private:
    Routine PlayList(std::vector<std::string> list);

    MusicType currentType = MusicType::None;
    Ref<AudioSource> source;
};
