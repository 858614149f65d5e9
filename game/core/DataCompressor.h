#pragma once

#include "platform/base/Math.h"

#include <cstdint>
#include <span>

/// Packs what travels in bulk into a few bytes. Replays and other players' machines hold these very bytes, so nothing
/// here may ever round differently: 0 as a signed value comes back as -0.0039.
class DataCompressor {
public:
    static std::uint8_t Compress(float share); // 0 to 1
    static float DecompressFloat(std::uint8_t packed);

    static std::uint8_t CompressS(float value); // -1 to 1
    static float DecompressSFloat(std::uint8_t packed);

    static std::int32_t Compress(const Quaternion& rotation);
    static Quaternion DecompressQuaternion(std::int32_t packed); // only nearly of length 1

    static std::int32_t MakeInt(std::uint8_t x, std::uint8_t y, std::uint8_t z, std::uint8_t w); // x in the top bits
    static void DecodeFromInt(std::int32_t packed, std::uint8_t& x, std::uint8_t& y, std::uint8_t& z, std::uint8_t& w);

    /// Up to 32 flags, the first in the lowest bit.
    static std::int32_t MakeInt(std::span<const bool> flags);
    static void DecodeFromBool(std::int32_t packed, std::span<bool> flags);
};
