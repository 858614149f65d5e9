#include "game/core/FloatText.h"

#include <charconv>

std::string FloatText(float value) {
    char digits[32];
    std::string text(digits, std::to_chars(digits, std::end(digits), value, std::chars_format::general, 7).ptr);
    if (const std::size_t exponent = text.find("e"); exponent != text.npos) text[exponent] = 'E';
    return text;
}
