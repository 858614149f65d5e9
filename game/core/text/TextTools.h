#pragma once

#include "platform/base/Math.h"

#include <string>
#include <string_view>

/// What screens do with texts beyond showing them.
class UTILES {
public:
    static bool IsArabic(std::string_view text); // holds an Arabic letter

    /// Whether a text can be looked up among the translations: it has a Latin letter and no Arabic one.
    static bool IsLocalizable(std::string_view text);

    /// For places that draw letter by letter from left to right, see CharSetControl.
    static std::string ToArabic(std::string_view text);

    /// The same for Hindi: the vowel sign I goes before its consonant, or also before one that has a dot below.
    static std::string ToHindi(std::string_view text, bool alsoWithDot = false);

    static std::string FlipWords(std::string_view text); // the last word first

    static int ToInt(float value); // halves go to the even neighbour
};

/// Colours within a text, for labels that understand such tags.
class COLORUTILES {
public:
    static std::string Coloring(std::string_view text, const Color& color);
    static std::string ToGUIHex(const Color& color); // "#FF8800FF"
};
