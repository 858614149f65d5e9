#include "platform/audio/Sound.h"

#include "platform/base/MainThread.h"

#include <stdexcept>
#include <vorbis/vorbisfile.h>

namespace {

class VorbisFile {
public:
    explicit VorbisFile(const std::filesystem::path& path) {
        if (ov_fopen(path.c_str(), &file) != 0) throw std::runtime_error(path.string() + " holds no sound");
    }
    ~VorbisFile() { ov_clear(&file); }
    VorbisFile(const VorbisFile&) = delete;
    VorbisFile& operator=(const VorbisFile&) = delete;

    OggVorbis_File file{};
};

Sound::Samples Decode(const std::filesystem::path& path) {
    Sound::Samples samples;
    VorbisFile ogg(path);
    samples.reserve(static_cast<std::size_t>(std::max<ogg_int64_t>(ov_pcm_total(&ogg.file, -1), 0)) *
                    static_cast<std::size_t>(ov_info(&ogg.file, -1)->channels));
    short piece[4096];
    int section = 0;
    for (long bytes;
         (bytes = ov_read(&ogg.file, reinterpret_cast<char*>(piece), sizeof piece, 0, 2, 1, &section)) != 0;)
        if (bytes > 0) samples.insert(samples.end(), piece, piece + bytes / 2); // below 0: a damaged piece is left out
    return samples;
}

} // namespace

Sound::Sound(std::string givenName, const std::filesystem::path& file) : name(std::move(givenName)), file(file) {
    VorbisFile ogg(file);
    const vorbis_info& info = *ov_info(&ogg.file, -1);
    channels = info.channels;
    rate = static_cast<int>(info.rate);
    length = static_cast<float>(ov_time_total(&ogg.file, -1));
    if (length <= 0 || channels > 2) throw std::runtime_error(file.string() + " is no mono or stereo sound");
}

const Sound::Samples* Sound::IfDecoded() const { return samples.valid() ? Decoded() : nullptr; }

const Sound::Samples* Sound::Decoded() const {
    if (!samples.valid()) {
        // Not by std::async: nobody waits for the rest of a sound that he has let go of.
        const auto decoded = std::make_shared<std::promise<Samples>>();
        samples = decoded->get_future().share();
        Workers::Run([decoded, file = file] { decoded->set_value(Decode(file)); });
    }
    return samples.wait_for(std::chrono::seconds(0)) == std::future_status::ready ? &samples.get() : nullptr;
}

const Sound::Samples& Sound::WaitUntilDecoded() const {
    Decoded();
    return samples.get();
}
