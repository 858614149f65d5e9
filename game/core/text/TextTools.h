#pragma once

#include "platform/base/Math.h"

#include <string>
#include <string_view>

/// What screens do with texts beyond showing them.
class UTILES {
public:
    static bool IsArabic(std::string_view text); // holds an Arabic letter

    /// For places that draw letter by letter from left to right, see CharSetControl.
    static std::string ToArabic(std::string_view text);

    static int ToInt(float value); // halves go to the even neighbour
};

/// Colours within a text, for labels that understand such tags.
class COLORUTILES {
public:
    static std::string Coloring(std::string_view text, const Color& color);
    static std::string ToGUIHex(const Color& color); // "#FF8800FF"
};
