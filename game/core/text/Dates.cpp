#include "game/core/text/Dates.h"

#include "game/core/text/Translations.h"
#include "platform/base/Calendar.h"

#include <ctime>

static std::tm InParts(std::int64_t time) {
    const std::time_t seconds = time / 1000;
    std::tm parts{};
    localtime_r(&seconds, &parts);
    return parts;
}

static std::string Write(const std::tm& time, const char* form) {
    char text[40];
    return {text, std::strftime(text, sizeof text, form, &time)};
}

/// Each language has its own order: "{month} {day}, {year}".
std::string DateText(std::int64_t time) {
    const std::tm parts = InParts(time);
    std::string text = Translations::Get("DateText");
    const std::pair<std::string_view, std::string> words[] = {
        {"{month}", Translations::Get("Month " + Write(parts, "%m"))},
        {"{day}", Write(parts, "%d")},
        {"{year}", Write(parts, "%Y")},
    };
    for (const auto& [mark, word] : words)
        if (const std::size_t at = text.find(mark); at != std::string::npos) text.replace(at, mark.size(), word);
    return text;
}

std::string TimeText(std::int64_t time) {
    const std::tm then = InParts(time), now = InParts(Calendar::Milliseconds());
    const bool isToday = then.tm_year == now.tm_year && then.tm_yday == now.tm_yday;
    return Write(then, isToday ? "%H:%M" : "%d/%m/%Y %H:%M");
}
