#include "platform/base/Numbers.h"

#include "platform/base/Unicode.h"
#include "platform/base/Words.h"

#include <cmath>
#include <limits>

int TruncateToInt(float value) {
    using Limits = std::numeric_limits<int>;
    constexpr float End = 2147483648.0f; // the first that is too large
    if (std::isnan(value)) return 0;
    if (value >= End) return Limits::max();
    return value <= -End ? Limits::min() : static_cast<int>(value);
}

std::string Fixed(double value, int decimals) {
    char digits[512]; // the largest double has 309 before the point
    const auto end = std::to_chars(std::begin(digits), std::end(digits), value, std::chars_format::fixed,
                                   std::clamp(decimals, 0, 100))
                         .ptr;
    const std::string_view text(digits, end);
    const bool isZero = text.find_first_not_of("-0.") == text.npos;
    return std::string(isZero && text.starts_with('-') ? text.substr(1) : text);
}

std::string WesternDigits(std::string_view text) {
    std::u16string letters = ToUtf16(text);
    for (char16_t& letter : letters)
        for (const char16_t zero : {u'٠', u'۰'})
            if (letter >= zero && letter <= zero + 9) letter = char16_t(u'0' + letter - zero);
    return ToUtf8(letters);
}

std::optional<double> ParseNumber(std::string_view text) {
    text = Trimmed(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    const std::optional<double> number = ReadNumber<double>(text);
    return number && std::isfinite(*number) ? number : std::nullopt;
}
