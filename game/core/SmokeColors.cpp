#include "game/core/SmokeColors.h"

#include "platform/base/BinaryStream.h"
#include "platform/base/Debug.h"

std::string SerializeColors(const std::vector<Color>& colors) {
    constexpr std::size_t Most = 4095; // the length of the record is sent in 16 bits
    if (colors.size() > Most) Debug::LogError("too many colours: ", colors.size());
    const std::size_t count = std::min(colors.size(), Most);
    BinaryWriter writer;
    writer.Write<std::uint16_t>(static_cast<std::uint16_t>(count));
    for (std::size_t i = 0; i < count; ++i)
        for (const float part : {colors[i].r, colors[i].g, colors[i].b, colors[i].a}) writer.Write<float>(part);
    return writer.Take();
}

/// Other players send it, too. What is no number would spread over the whole picture.
static float ReadShare(BinaryReader& reader) {
    const float share = reader.Read<float>();
    return share > 0 ? std::min(share, 1.0f) : 0;
}

std::vector<Color> DeserializeColors(std::string_view data) {
    std::vector<Color> colors;
    try {
        BinaryReader reader(data);
        colors.resize(reader.Read<std::uint16_t>(), Color::Clear);
        for (Color& color : colors)
            for (float* part : {&color.r, &color.g, &color.b, &color.a}) *part = ReadShare(reader);
    } catch (const std::runtime_error& error) {
        Debug::LogError("colours: ", error.what());
    }
    return colors;
}
