#include "game/core/DataCompressor.h"

#include "platform/base/Debug.h"
#include "platform/base/Numbers.h"

std::uint8_t DataCompressor::Compress(float share) {
    return static_cast<std::uint8_t>(TruncateToInt(std::clamp(share, 0.0f, 1.0f) * 255));
}

float DataCompressor::DecompressFloat(std::uint8_t packed) { return static_cast<float>(packed) / 255; }

std::uint8_t DataCompressor::CompressS(float value) { return Compress((value + 1) * 0.5f); }

float DataCompressor::DecompressSFloat(std::uint8_t packed) {
    const float share = DecompressFloat(packed);
    return share + share - 1;
}

std::int32_t DataCompressor::Compress(const Quaternion& rotation) {
    return MakeInt(CompressS(rotation.x), CompressS(rotation.y), CompressS(rotation.z), CompressS(rotation.w));
}

Quaternion DataCompressor::DecompressQuaternion(std::int32_t packed) {
    std::uint8_t x, y, z, w;
    DecodeFromInt(packed, x, y, z, w);
    return {DecompressSFloat(x), DecompressSFloat(y), DecompressSFloat(z), DecompressSFloat(w)};
}

std::int32_t DataCompressor::MakeInt(std::uint8_t x, std::uint8_t y, std::uint8_t z, std::uint8_t w) {
    return static_cast<std::int32_t>(std::uint32_t(x) << 24 | std::uint32_t(y) << 16 | std::uint32_t(z) << 8 | w);
}

void DataCompressor::DecodeFromInt(std::int32_t packed, std::uint8_t& x, std::uint8_t& y, std::uint8_t& z,
                                   std::uint8_t& w) {
    const auto byte = [packed](int shift) { return static_cast<std::uint8_t>(packed >> shift); };
    x = byte(24), y = byte(16), z = byte(8), w = byte(0);
}

std::int32_t DataCompressor::MakeInt(std::span<const bool> flags) {
    std::uint32_t packed = 0;
    if (flags.size() > 32) Debug::LogError("not supported");
    else
        for (std::size_t i = 0; i < flags.size(); ++i) packed |= std::uint32_t(flags[i]) << i;
    return static_cast<std::int32_t>(packed);
}

void DataCompressor::DecodeFromBool(std::int32_t packed, std::span<bool> flags) {
    if (flags.size() > 32) return Debug::LogError("not supported");
    for (std::size_t i = 0; i < flags.size(); ++i) flags[i] = packed >> i & 1;
}
