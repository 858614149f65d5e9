#include "platform/base/Words.h"

#include <algorithm>

std::string_view Trimmed(std::string_view text, std::string_view blanks) {
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

std::vector<std::string_view> SplitText(std::string_view text, std::string_view separator) {
    std::vector<std::string_view> pieces;
    for (std::size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + separator.size()))
        pieces.push_back(text.substr(0, end));
    pieces.push_back(text);
    return pieces;
}

std::vector<std::string_view> SplitList(std::string_view list) {
    std::vector<std::string_view> items = SplitText(list, ",");
    for (std::string_view& item : items) item = Trimmed(item);
    std::erase(items, "");
    return items;
}

std::string Lower(std::string_view text) {
    std::string lower(text);
    for (char& letter : lower)
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    return lower;
}

std::string Upper(std::string_view text) {
    std::string upper(text);
    char before = 0;
    for (char& letter : upper) {
        const bool hasAccent = before == '\xC3' && letter >= '\xA0' && letter <= '\xBE' && letter != '\xB7'; // à to þ
        before = letter;
        if (hasAccent || (letter >= 'a' && letter <= 'z')) letter -= 'a' - 'A';
    }
    return upper;
}

std::string InSmallLetters(std::string_view text) {
    std::string small = Lower(text);
    char before = 0;
    for (char& letter : small) {
        const bool isCapital = before == '\xC3' && letter <= '\x9E' && letter != '\x97'; // À to Þ
        before = letter;
        if (isCapital) letter += 'a' - 'A';
    }
    return small;
}

std::string InWords(std::string_view name) {
    std::string words;
    for (const char letter : name) {
        if (!words.empty() && letter >= 'A' && letter <= 'Z') words += ' ';
        words += letter;
    }
    return words;
}

std::string Escaped(std::string_view text, std::string_view plain) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string escaped;
    for (const char sign : text) {
        const auto byte = static_cast<unsigned char>(sign);
        if (std::isalnum(byte) || plain.find(sign) != plain.npos) escaped += sign;
        else escaped += {'%', digits[byte / 16], digits[byte % 16]};
    }
    return escaped;
}

std::string Replaced(std::string_view text, std::string_view old, std::string_view by) {
    std::string changed(text);
    for (std::size_t at = 0; (at = changed.find(old, at)) != changed.npos; at += by.size())
        changed.replace(at, old.size(), by);
    return changed;
}
