#include "game/core/audio/Equalizer.h"

#include "game/core/audio/Radio.h"
#include "platform/audio/Sound.h"
#include "platform/base/Random.h"

#include <numbers>

static const Register<EqualizerCtrl> registerEqualizer;

void EqualizerCtrl::Describe(Description<EqualizerCtrl>& equalizer) {
    using E = EqualizerCtrl;
    equalizer.Fields<&E::minRange, &E::maxRange, &E::height, &E::stereo>();
}

void EqualizerCtrl::OnStart() {
    for (Object* const bar : object.Children())
        bars.push_back({bar, Random::Between(minRange.x, minRange.y), Random::Between(maxRange.x, maxRange.y)});
}

/// How loud each tone is in what is played now, from 0 to 1 as the ear counts. This is Goertzel's way: one turn of a
/// pendulum for each sample, which swings the wider the more of its own frequency it is pushed with.
static EqualizerCtrl::Levels Listen(const AudioSource& source) {
    constexpr float lowest = 70, octaves = 1.4f; // hertz; between two tones
    constexpr float boost = 7;                   // decibels from one to the next, as high notes are softer in any music
    constexpr std::size_t count = 1024;
    const Sound::Samples* const samples = source.IsPlaying() && source.clip ? source.clip->IfDecoded() : nullptr;
    if (!samples || source.mute) return {};
    const auto channels = std::size_t(source.clip->channels);
    const std::size_t first = std::size_t(source.Position() * float(source.clip->rate)) * channels;
    if (first + count * channels > samples->size()) return {};

    EqualizerCtrl::Levels turn, now{}, before{};
    for (std::size_t tone = 0; tone < turn.size(); ++tone) {
        const float frequency = lowest * std::exp2(octaves * float(tone));
        turn[tone] = 2 * std::cos(2 * std::numbers::pi_v<float> * frequency / float(source.clip->rate));
    }
    for (std::size_t i = 0; i < count; ++i) {
        const float push = float((*samples)[first + i * channels]) / 32768;
        for (std::size_t tone = 0; tone < turn.size(); ++tone)
            before[tone] = std::exchange(now[tone], push + turn[tone] * now[tone] - before[tone]);
    }
    EqualizerCtrl::Levels levels;
    for (std::size_t tone = 0; tone < turn.size(); ++tone) {
        const float x = now[tone], y = before[tone];
        const float swing = std::sqrt(std::max(x * x + y * y - turn[tone] * x * y, 0.0f)) * 2 / count;
        constexpr float quiet = -52, loud = -14; // decibels
        levels[tone] = Clamp01((20 * std::log10(swing + 1e-6f) + boost * float(tone) - quiet) / (loud - quiet));
    }
    return levels;
}

/// Every car has a screen that dances, so all look at the same levels.
const EqualizerCtrl::Levels& EqualizerCtrl::Heard(AudioSource* music) {
    static Ref<AudioSource> source;
    static double heardAt;
    static Levels levels;
    if (source.Get() == music && heardAt == Time::RealNow()) return levels;
    source = music;
    heardAt = Time::RealNow();
    return levels = music ? Listen(*music) : Levels();
}

void EqualizerCtrl::OnFrame() {
    constexpr float fallsPerSecond = 3;
    AudioSource* const radio = RadioChanger::instance ? RadioChanger::instance->object.Get<AudioSource>() : nullptr;
    const Levels& heard = Heard(stereo && stereo->IsPlaying() ? stereo.Get() : radio);
    for (std::size_t i = 0; i < bars.size(); ++i) {
        Bar& bar = bars[i];
        bar.level = std::max(i < heard.size() ? heard[i] : 0, bar.level - fallsPerSecond * Time::RealDelta());
        const float share = bar.level > 0 ? std::max(Lerp(bar.lowest, bar.highest, bar.level), 0.0f) : 0;
        const Vector3 scale = bar.object->LocalScale();
        bar.object->SetLocalScale({scale.x, height * (0.12f + 0.88f * share), scale.z});
    }
}
