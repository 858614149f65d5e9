#include "platform/base/Colors.h"

#include "platform/base/Table.h"

#include <charconv>

static std::optional<Color> ReadHex(std::string_view text) {
    std::uint32_t number = 0;
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return std::nullopt;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), number, 16);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    if (text.size() == 7) number = number << 8 | 0xFF;
    const auto channel = [number](int shift) { return float(number >> shift & 0xFF) / 255; };
    return Color(channel(24), channel(16), channel(8), channel(0));
}

Color ColorNamed(std::string_view name) {
    if (const auto color = ReadHex(name)) return *color;
    const auto& names = Table<std::map<std::string, std::string>>("colors");
    const auto found = names.find(std::string(name));
    const auto color = found != names.end() ? ReadHex(found->second) : std::nullopt;
    if (!color) Debug::LogError("there is no colour \"", name, '"');
    return color.value_or(Color::White);
}

Color ColorAt(const std::vector<Color>& colors, float part) {
    const float place = Clamp01(part) * float(colors.size() - 1);
    const std::size_t before = std::min(std::size_t(place), colors.size() - 1);
    return Lerp(colors[before], colors[std::min(before + 1, colors.size() - 1)], place - float(before));
}
