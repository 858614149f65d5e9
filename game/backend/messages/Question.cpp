#include "game/backend/messages/Question.h"

#include "platform/base/Words.h"

#include <nlohmann/json.hpp>

/// Long ones come as bytes, so that no other field takes them.
std::string TextIn(const Json& json) {
    if (!json.is_binary()) return json.get<std::string>();
    const auto& bytes = json.get_binary();
    return {bytes.begin(), bytes.end()};
}

/// What looks like a blank or like nothing.
static bool IsBlank(char16_t letter) {
    constexpr std::u16string_view blanks =
        u" \u00A0\u00AD\u115F\u1160\u1680\u180E\u202F\u205F\u2060\u2800\u3000\u3164\uFEFF\uFFA0";
    return blanks.find(letter) != blanks.npos || (letter >= 0x2000 && letter <= 0x200B);
}

/// Two names that look alike are the same.
std::string LineToShow(std::string_view text, std::size_t units) {
    std::u16string line;
    bool isVisible = false;
    for (const char16_t letter : ToUtf16(OneLine(text))) {
        const bool onlyJoins = letter >= 0x200C && letter <= 0x200F; // letters of some scripts
        isVisible |= !IsBlank(letter) && !onlyJoins;
        if (!IsBlank(letter)) line += letter;
        else if (!line.ends_with(u' ')) line += u' ';
    }
    return isVisible ? Shortened(Trimmed(ToUtf8(line)), units) : "";
}

void ReadValue(const Json& json, SentFile& file, Object*) { file.bytes = TextIn(json); }
void WriteValue(Json& json, const SentFile& file) { json = Json::binary({file.bytes.begin(), file.bytes.end()}); }
