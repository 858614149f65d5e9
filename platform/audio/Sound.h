#pragma once

#include <filesystem>
#include <future>
#include <string>
#include <vector>

/// Ogg Vorbis. Reading the file's head is enough to play unheard; the samples are decoded beside the game when the
/// sound is first wanted.
class Sound {
public:
    /// Throws when the file holds no sound.
    Sound(std::string name, const std::filesystem::path& file);

    const std::string name;
    float length = 0; // seconds
    int channels = 1, rate = 44100;

    using Samples = std::vector<short>;

    /// All samples, the channels of each in turn. Null while they are being decoded.
    const Samples* Decoded() const;
    const Samples& WaitUntilDecoded() const;
    const Samples* IfDecoded() const; // the same, but for who only looks on: nothing is decoded for him

private:
    const std::filesystem::path file;
    mutable std::shared_future<Samples> samples;
};
