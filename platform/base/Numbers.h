#pragma once

#include <charconv>
#include <optional>
#include <string>
#include <string_view>

/// Towards zero; what an int can't hold becomes its nearest limit, and what is no number becomes 0.
int TruncateToInt(float value);

// ---- As people and files read them: with a point, whatever the machine's language ----

/// With so many digits behind the point; a half goes to the even digit: Fixed(12.5, 0) is "12".
std::string Fixed(double value, int decimals);

/// With digits from an Arabic or Persian keyboard as others write them: "٠٥٩" is "059".
std::string WesternDigits(std::string_view text);

/// None unless the whole text is a finite number, spaces around it aside.
std::optional<double> ParseNumber(std::string_view text);

/// None unless the whole text is a number that the type can hold, with nothing around it.
template <class Number>
std::optional<Number> ReadNumber(std::string_view text) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}
