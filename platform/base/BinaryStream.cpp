#include "platform/base/BinaryStream.h"

#include <bit>
#include <cstring>
#include <stdexcept>

static_assert(std::endian::native == std::endian::little, "records are little-endian and are copied as they lie");

void BinaryWriter::Append(const void* data, std::size_t size) { bytes.append(static_cast<const char*>(data), size); }

void BinaryWriter::Write(const Vector3& vector) {
    for (const float part : {vector.x, vector.y, vector.z}) Write<float>(part);
}

void BinaryWriter::WriteText(std::string_view text) {
    std::size_t length = text.size();
    for (; length >= 0x80; length >>= 7) Write<std::uint8_t>(static_cast<std::uint8_t>(length | 0x80));
    Write<std::uint8_t>(static_cast<std::uint8_t>(length));
    bytes += text;
}

void BinaryReader::Copy(void* target, std::size_t size) { std::memcpy(target, ReadBytes(size).data(), size); }

Vector3 BinaryReader::ReadVector3() {
    const float x = Read<float>(), y = Read<float>();
    return {x, y, Read<float>()};
}

std::string BinaryReader::ReadText() {
    std::size_t length = 0;
    for (int shift = 0;; shift += 7) {
        const auto group = Read<std::uint8_t>();
        if (shift > 28) throw std::runtime_error("the length of a text is damaged");
        length |= std::size_t(group & 0x7F) << shift;
        if (group < 0x80) break;
    }
    return std::string(ReadBytes(length));
}

std::string_view BinaryReader::ReadBytes(std::size_t count) {
    if (count > rest.size()) throw std::runtime_error("the data ends too early");
    const std::string_view bytes = rest.substr(0, count);
    rest.remove_prefix(count);
    return bytes;
}

std::size_t BinaryReader::ReadCount(std::size_t smallestItem) {
    const auto count = Read<std::uint32_t>();
    if (count > rest.size() / std::max<std::size_t>(smallestItem, 1))
        throw std::runtime_error("there are fewer items than the data says");
    return count;
}
