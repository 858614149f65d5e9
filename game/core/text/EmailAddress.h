#pragma once

#include <string_view>

/// Tells whether a text has the form of an e-mail address, international domains included.
class RegexUtilities {
public:
    static bool IsValidEmail(std::string_view text);
};
