#pragma once

#include <string>
#include <string_view>

/// Makes Arabic readable where text is drawn letter by letter from left to right, as the licence plates, the chat of
/// other players' games and some stored texts expect: letters get their joined forms and right-to-left runs are turned
/// round, while Latin words and numbers keep their order. Labels shape their text themselves; give them such a text
/// only as it is to be drawn.
class CharSetControl {
public:
    static std::string FixArabicSymbols(std::string_view text);
};
