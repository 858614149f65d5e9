#include "platform/base/Unicode.h"

#include <array>

namespace {

constexpr char32_t Replacement = 0xFFFD;

bool IsSurrogate(char32_t code) { return code >= 0xD800 && code < 0xE000; }

/// Takes the next character off the text.
char32_t TakeCharacter(std::string_view& text) {
    const auto first = static_cast<unsigned char>(text.front());
    text.remove_prefix(1);
    if (first < 0x80) return first;
    const int following = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    if (first < 0xC2 || first > 0xF4) return Replacement;

    char32_t code = first & (0x3F >> following);
    for (int i = 0; i < following; ++i) {
        if (text.empty() || (text.front() & 0xC0) != 0x80) return Replacement;
        code = code << 6 | (text.front() & 0x3F);
        text.remove_prefix(1);
    }
    constexpr std::array<char32_t, 4> smallest{0, 0x80, 0x800, 0x10000}; // a longer form than needed is forged
    return code < smallest[following] || code > 0x10FFFF || IsSurrogate(code) ? Replacement : code;
}

void AppendCharacter(std::string& text, char32_t code) {
    if (code < 0x80) {
        text += static_cast<char>(code);
        return;
    }
    const int following = code >= 0x10000 ? 3 : code >= 0x800 ? 2 : 1;
    constexpr std::array<int, 4> marks{0, 0xC0, 0xE0, 0xF0};
    text += static_cast<char>(marks[following] | code >> (6 * following));
    for (int i = following - 1; i >= 0; --i) text += static_cast<char>(0x80 | (code >> (6 * i) & 0x3F));
}

} // namespace

std::u16string ToUtf16(std::string_view utf8) {
    std::u16string units;
    units.reserve(utf8.size());
    while (!utf8.empty()) {
        const char32_t code = TakeCharacter(utf8);
        if (code < 0x10000) {
            units += static_cast<char16_t>(code);
        } else {
            units += static_cast<char16_t>(0xD7C0 + (code >> 10));
            units += static_cast<char16_t>(0xDC00 | (code & 0x3FF));
        }
    }
    return units;
}

std::string ToUtf8(std::u16string_view utf16) {
    std::string text;
    text.reserve(utf16.size());
    for (std::size_t i = 0; i < utf16.size(); ++i) {
        char32_t code = utf16[i];
        const bool isPair =
            code >= 0xD800 && code < 0xDC00 && i + 1 < utf16.size() && utf16[i + 1] >= 0xDC00 && utf16[i + 1] < 0xE000;
        if (isPair) code = ((code - 0xD7C0) << 10) + (utf16[++i] & 0x3FF);
        AppendCharacter(text, IsSurrogate(code) ? Replacement : code);
    }
    return text;
}

std::string Shortened(std::string_view utf8, std::size_t units) {
    std::u16string text = ToUtf16(utf8);
    if (text.size() <= units) return std::string(utf8);
    const bool splitsPair = units > 0 && text[units - 1] >= 0xD800 && text[units - 1] < 0xDC00;
    text.resize(splitsPair ? units - 1 : units);
    return ToUtf8(text);
}

std::string OneLine(std::string_view text) {
    std::u16string line = ToUtf16(text);
    std::ranges::replace(line, u'\n', u' '); // or two words would become one
    std::erase_if(line, [](char16_t letter) {
        const bool isControl = letter < u' ' || (letter >= 0x7F && letter < 0xA0);
        const bool turnsWhatFollows = (letter >= 0x2028 && letter <= 0x202E) || (letter >= 0x2066 && letter <= 0x2069);
        return isControl || turnsWhatFollows; // or breaks the line
    });
    return ToUtf8(line);
}
