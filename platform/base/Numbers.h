#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Numbers as people and files read them: with a point, whatever the machine's language.

/// With so many digits behind the point; a half goes to the even digit: Fixed(12.5, 0) is "12".
std::string Fixed(double value, int decimals);

/// None unless the whole text is a finite number, spaces around it aside.
std::optional<double> ParseNumber(std::string_view text);
