#pragma once

#include "platform/base/Math.h"

#include <string>
#include <string_view>

/// What screens do with texts beyond showing them.
class UTILES {
public:
    static bool IsArabic(std::string_view text);                           // holds an Arabic letter
    static bool BeginsAtOtherSide(std::string_view text); // its lines, than those of the page's own language
    static std::string Beginning(std::string_view text, std::size_t most); // "…" stands for what is left out

    // For places that draw letter by letter from left to right, see CharSetControl. A text that comes in several pieces
    // or lines is put into order word by word, and each line is flipped then.
    static std::string ToArabic(std::string_view text);
    static std::string ToHindi(std::string_view text); // its short i stands before the letter after which it is written
    static std::string FlipWords(std::string_view text); // the last one comes first

    static int ToInt(float value); // halves go to the even neighbour
};

/// Colours within a text, for labels that understand such tags.
class COLORUTILES {
public:
    static std::string Coloring(std::string_view text, const Color& color);
    static std::string ToGUIHex(const Color& color); // "#FF8800FF"
};
