#include "game/core/audio/MusicManager.h"

#include "game/core/audio/Radio.h"
#include "platform/base/Random.h"

static const Register<MusicManager> registerMusicManager;

void MusicManager::Describe(Description<MusicManager>& music) {
    using M = MusicManager;
    music.Fields<&M::first, &M::levelMusics, &M::menueMusics, &M::storyMusic>();
    music.Messages<&M::Init>();
}

void MusicManager::OnCreate() {
    source = object.Get<AudioSource>();
    if (!source) source = &object.Add<AudioSource>();
    source->inWorld = false;
    source->volume = 0.5f;
    source->group = Audio::Group::Music;
    SendLater("Init", 0.1f);
}

static const std::string& OneOf(const std::vector<std::string>& list) {
    return list[std::size_t(Random::Below(int(list.size())))];
}

void MusicManager::Play(MusicType type) {
    if (std::exchange(currentType, type) == type) return;
    StopAllRoutines();
    source->Stop();
    const std::vector<std::string>* const lists[] = {nullptr, &levelMusics, &menueMusics, &storyMusic};
    const auto* const list = lists[int(type)];
    if (!list || list->empty()) return;
    radio = RadioChanger::instance.Get();
    if (!radio) StartRoutine(PlayList(*list));
    else if (!radio->Plays(*list)) radio->PlayInstead(OneOf(*list));
}

void MusicManager::OnDestroy() {
    if (radio) radio->GoOn();
}

/// Ends in silence with a piece that can't be read.
Routine MusicManager::PlayList(std::vector<std::string> list) {
    while ((source->clip = Audio::Find(OneOf(list)))) {
        source->Play();
        while (source->IsPlaying()) co_await NextFrame();
    }
}
