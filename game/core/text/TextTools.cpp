#include "game/core/text/TextTools.h"

#include "game/core/text/ArabicShaping.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"

namespace {

constexpr char16_t HindiVowelI = 0x093F, HindiDotBelow = 0x093C;

} // namespace

bool UTILES::IsArabic(std::string_view text) {
    return std::ranges::any_of(ToUtf16(text), [](char16_t c) { return c >= 0x0627 && c <= 0x0649; });
}

bool UTILES::IsLocalizable(std::string_view text) {
    const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    return std::ranges::any_of(text, isLetter) && !IsArabic(text);
}

std::string UTILES::ToArabic(std::string_view text) { return CharSetControl::FixArabicSymbols(text); }

std::string UTILES::ToHindi(std::string_view text, bool alsoWithDot) {
    std::u16string units = ToUtf16(text);
    for (std::size_t i = 1; i < units.size(); ++i) {
        if (units[i] != HindiVowelI || units[i - 1] == u' ') continue;
        std::swap(units[i], units[i - 1]);
        const bool hasDot = alsoWithDot && units[i] == HindiDotBelow;
        if (hasDot && i > 1 && units[i - 2] != u' ') std::swap(units[i - 1], units[i - 2]);
    }
    return ToUtf8(units);
}

std::string UTILES::FlipWords(std::string_view text) {
    const std::vector<std::string_view> words = SplitText(Trimmed(text), " ");
    std::string flipped(words.back());
    for (std::size_t i = words.size() - 1; i-- > 0;) flipped.append(" ").append(words[i]);
    return flipped;
}

int UTILES::ToInt(float value) { return static_cast<int>(std::nearbyint(value)); }

std::string COLORUTILES::Coloring(std::string_view text, const Color& color) {
    return text.empty() ? std::string() : Text("<color=", ToGUIHex(color), '>', text, "</color>");
}

std::string COLORUTILES::ToGUIHex(const Color& color) {
    std::string hex = "#";
    for (const float part : {color.r, color.g, color.b, color.a}) {
        const int byte = UTILES::ToInt(Clamp01(part) * 255);
        for (const int digit : {byte / 16, byte % 16}) hex += "0123456789ABCDEF"[digit];
    }
    return hex;
}
