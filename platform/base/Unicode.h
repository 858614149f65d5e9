#pragma once

#include <string>
#include <string_view>

// Texts are UTF-8. Stored limits and positions count 16-bit units, so those places work on UTF-16.

/// What is no valid UTF-8 becomes the replacement character U+FFFD.
std::u16string ToUtf16(std::string_view utf8);

/// A lone half of a surrogate pair becomes U+FFFD.
std::string ToUtf8(std::u16string_view utf16);

/// The beginning of a text, at most so many 16-bit units long and never ending within a character.
std::string Shortened(std::string_view utf8, std::size_t units);

/// A text from outside as one that can be shown in a line: valid, and without control characters.
std::string OneLine(std::string_view text);
