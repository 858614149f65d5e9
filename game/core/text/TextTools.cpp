/*
 * Tests, shortens, colours and reorders UTF-8 texts for display, with static functions that keep
 * no state. Where single letters matter the text is turned into UTF-16 and back again. Colours
 * become hex digits in a tag around the text, and an empty text gets no tag.
 */
#include "game/core/text/TextTools.h"

#include "game/core/text/ArabicShaping.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "platform/ui/Text.h"
#include "platform/ui/UIWidget.h"

bool UTILES::IsArabic(std::string_view text) {
    return std::ranges::any_of(ToUtf16(text), [](char16_t c) { return c >= 0x0627 && c <= 0x0649; });
}

bool UTILES::BeginsAtOtherSide(std::string_view text) { return BeginsRight(text) != UIArea::rightToLeft; }

std::string UTILES::Beginning(std::string_view text, std::size_t most) {
    const std::string begin = Shortened(text, most);
    return begin == text ? begin : begin + "…";
}

std::string UTILES::ToArabic(std::string_view text) { return CharSetControl::FixArabicSymbols(text); }

std::string UTILES::ToHindi(std::string_view text) {
    constexpr char16_t shortI = u'\u093F', nukta = u'\u093C'; // a dot that belongs to the letter before it
    std::u16string letters = ToUtf16(text);
    for (std::size_t i = 1; i < letters.size(); ++i) {
        // An i at the start or after a blank has no letter to pass and stays where it is.
        if (letters[i] != shortI || letters[i - 1] == u' ') continue;
        std::swap(letters[i - 1], letters[i]);
        // After the first swap the i stands before the dot but still behind the letter, so it
        // moves once more: letter, dot, i ends as i, letter, dot.
        if (i > 1 && letters[i] == nukta) std::swap(letters[i - 2], letters[i - 1]);
    }
    return ToUtf8(letters);
}

std::string UTILES::FlipWords(std::string_view text) {
    std::string flipped;
    for (const std::string_view word : SplitText(Trimmed(text), " "))
        flipped = flipped.empty() ? std::string(word) : Text(word, ' ', flipped);
    return flipped;
}

int UTILES::ToInt(float value) { return static_cast<int>(std::nearbyint(value)); }

std::string COLORUTILES::Coloring(std::string_view text, const Color& color) {
    return text.empty() ? std::string() : Text("<color=", ToGUIHex(color), '>', text, "</color>");
}

std::string COLORUTILES::ToGUIHex(const Color& color) {
    std::string hex = "#";
    for (const float part : {color.r, color.g, color.b, color.a}) {
        // Clamping keeps the byte within 0 to 255, so both digits have a character below. A part
        // of 0.5 gives 127.5, which is rounded to 128 and written as "80".
        const int byte = UTILES::ToInt(Clamp01(part) * 255);
        for (const int digit : {byte / 16, byte % 16}) hex += "0123456789ABCDEF"[digit];
    }
    return hex;
}
