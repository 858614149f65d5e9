#include "platform/base/Numbers.h"

#include "platform/base/Words.h"

#include <cmath>

std::string Fixed(double value, int decimals) {
    char digits[512]; // the largest double has 309 before the point
    const auto end = std::to_chars(std::begin(digits), std::end(digits), value, std::chars_format::fixed,
                                   std::clamp(decimals, 0, 100))
                         .ptr;
    const std::string_view text(digits, end);
    const bool isZero = text.find_first_not_of("-0.") == text.npos;
    return std::string(isZero && text.starts_with('-') ? text.substr(1) : text);
}

std::optional<double> ParseNumber(std::string_view text) {
    text = Trimmed(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    const std::optional<double> number = ReadNumber<double>(text);
    return number && std::isfinite(*number) ? number : std::nullopt;
}
