#pragma once

#include <string>
#include <string_view>

/// Makes Arabic readable where text is drawn letter by letter from left to right, as on the airport's DepartureBoard:
/// letters get their joined forms and right-to-left runs are turned round, while Latin words and numbers keep their
/// order. Labels and all else that is drawn as a whole do so by themselves.
class CharSetControl {
public:
    static std::string FixArabicSymbols(std::string_view text);
};
