#include "game/core/audio/Equalizer.h"

#include "game/core/audio/Radio.h"
#include "platform/audio/Sound.h"
#include "platform/base/Random.h"

#include <numbers>

static const Register<EqualizerCtrl> registerEqualizer;

void EqualizerCtrl::Describe(Description<EqualizerCtrl>& equalizer) {
    using E = EqualizerCtrl;
    equalizer.Fields<&E::minRange, &E::maxRange, &E::height>();
}

void EqualizerCtrl::OnStart() {
    for (Object* const bar : object.Children())
        bars.push_back({bar, Random::Between(minRange.x, minRange.y), Random::Between(maxRange.x, maxRange.y)});
}

/// How loud a tone is in what is played now, from 0 to 1 as the ear counts; the boost is in decibels. This is Goertzel's way: one turn of a pendulum
/// for each sample, which swings the wider the more of its own frequency it is pushed with.
static float Loudness(const AudioSource& source, float frequency, float boost) {
    const Sound::Samples* const samples = source.IsPlaying() && source.clip ? source.clip->Decoded() : nullptr;
    if (!samples) return 0;
    constexpr std::size_t count = 1024;
    const auto channels = std::size_t(source.clip->channels);
    const std::size_t first = std::size_t(source.Position() * float(source.clip->rate)) * channels;
    if (first + count * channels > samples->size()) return 0;
    const float turn = 2 * std::cos(2 * std::numbers::pi_v<float> * frequency / float(source.clip->rate));
    float now = 0, before = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const float next = float((*samples)[first + i * channels]) / 32768 + turn * now - before;
        before = std::exchange(now, next);
    }
    const float swing = std::sqrt(std::max(now * now + before * before - turn * now * before, 0.0f)) * 2 / count;
    constexpr float quiet = -52, loud = -14; // decibels
    return Clamp01((20 * std::log10(swing + 1e-6f) + boost - quiet) / (loud - quiet));
}

void EqualizerCtrl::OnFrame() {
    const AudioSource* const music =
        RadioChanger::instance ? RadioChanger::instance->object.Get<AudioSource>() : nullptr;
    constexpr float lowest = 70, octaves = 1.4f, fallsPerSecond = 3; // hertz; between two bars
    constexpr float boost = 7; // decibels from one to the next, as high notes are softer in any music
    for (std::size_t i = 0; i < bars.size(); ++i) {
        Bar& bar = bars[i];
        const float heard =
            music && !music->mute ? Loudness(*music, lowest * std::exp2(octaves * float(i)), boost * float(i)) : 0;
        bar.level = std::max(heard, bar.level - fallsPerSecond * Time::RealDelta());
        const float share = bar.level > 0 ? std::max(Lerp(bar.lowest, bar.highest, bar.level), 0.0f) : 0;
        const Vector3 scale = bar.object->LocalScale();
        bar.object->SetLocalScale({scale.x, height * (0.12f + 0.88f * share), scale.z});
    }
}
