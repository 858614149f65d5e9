#include "platform/base/Numbers.h"

#include <charconv>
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
    constexpr std::string_view Spaces = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(Spaces), text.size()));
    text = text.substr(0, text.find_last_not_of(Spaces) + 1);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return std::nullopt;
    return number;
}
