#pragma once

#include "platform/audio/Audio.h"

#include <fstream>

/// Everything that is heard from now on, as a WAV file with two channels. It can be read at any time, also when the
/// game was killed.
class SoundRecording {
public:
    explicit SoundRecording(const std::filesystem::path& file); // throws when it can't be written
    ~SoundRecording();
    SoundRecording(const SoundRecording&) = delete;

    void Add(float seconds); // once a frame: how long it took

private:
    std::ofstream file;
    const Audio::Output before; // meanwhile the mix passes through here
    unsigned speakers = 0;      // that play it; 0: none do
    double missing = 0;         // seconds that are less than a sample
    std::uint32_t bytes = 0;    // of all samples
};
