#include "game/core/text/TextTools.h"

#include "game/core/text/ArabicShaping.h"
#include "platform/base/Unicode.h"

bool UTILES::IsArabic(std::string_view text) {
    return std::ranges::any_of(ToUtf16(text), [](char16_t c) { return c >= 0x0627 && c <= 0x0649; });
}

std::string UTILES::ToArabic(std::string_view text) { return CharSetControl::FixArabicSymbols(text); }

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
