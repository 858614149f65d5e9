#pragma once

#include <string>
#include <string_view>
#include <vector>

// Texts in pieces. The pieces are views: they last as long as the text does.

std::string_view Trimmed(std::string_view text, std::string_view blanks = " \t\r\n\v\f");

/// What stands between the separators; at least one piece, perhaps empty.
std::vector<std::string_view> SplitText(std::string_view text, std::string_view separator);

/// A list as people write it: "a, b" is a and b.
std::vector<std::string_view> SplitList(std::string_view list);

std::string Upper(std::string_view text);          // its Latin letters
std::string InSmallLetters(std::string_view text); // likewise
std::string Lower(std::string_view text);          // likewise, but for those with accents: names are stored by it

/// "LeftArrow" as people write it: "Left Arrow".
std::string InWords(std::string_view name);

/// As addresses and forms write it: "a b" is "a%20b". Letters, digits and the plain signs stay as they are.
std::string Escaped(std::string_view text, std::string_view plain = "-._~");

/// With each `old` replaced by another piece.
std::string Replaced(std::string_view text, std::string_view old, std::string_view by);
