/*
 * Turns milliseconds into text for players. Moments go through InParts, which splits them up in
 * the local time zone, and then through Write; spans of time are plain divisions and know no zone.
 * Words and their order come from the translations where they depend on the language.
 */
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
    // strftime returns how many characters it wrote, which becomes the length of the string; a
    // result too long for the buffer gives 0 and so an empty text.
    return {text, std::strftime(text, sizeof text, form, &time)};
}

/// Each language has its own order: "{month} {day}, {year}".
static std::string InLanguage(std::string_view key,
                              std::initializer_list<std::pair<std::string_view, std::string>> words) {
    // Only the first place of each mark is filled, and a mark that the translation leaves out is
    // passed over.
    std::string text = Translations::Get(key);
    for (const auto& [mark, word] : words)
        if (const std::size_t at = text.find(mark); at != std::string::npos) text.replace(at, mark.size(), word);
    return text;
}

std::string DateText(std::int64_t time) {
    const std::tm parts = InParts(time);
    // "%m" has two digits, so the key for March is "Month 03".
    return InLanguage("DateText", {{"{month}", Translations::Get("Month " + Write(parts, "%m"))},
                                   {"{day}", Write(parts, "%d")},
                                   {"{year}", Write(parts, "%Y")}});
}

std::string CountdownText(std::int64_t left) {
    const std::int64_t seconds = left / 1000;
    // Days aren't wrapped, the smaller units are: 93784000 ms are 93784 s, which gives 1 day, 26 %
    // 24 = 2 hours, 1563 % 60 = 3 minutes and 4 seconds.
    return InLanguage("CountdownText", {{"{days}", std::to_string(seconds / 86400)},
                                        {"{hours}", std::to_string(seconds / 3600 % 24)},
                                        {"{minutes}", std::to_string(seconds / 60 % 60)},
                                        {"{seconds}", std::to_string(seconds % 60)}});
}

std::string ClockText(float seconds) {
    constexpr float rounding = 0.001f; // what lies between two moments may end just below a whole second
    // 64.9995 counts as 65 and reads "1:05"; negative times read "0:00".
    const int whole = std::max(int(seconds + rounding), 0);
    return Text(whole / 60, whole % 60 < 10 ? ":0" : ":", whole % 60);
}

std::string TimeText(std::int64_t time) {
    const std::tm then = InParts(time), now = InParts(Calendar::Milliseconds());
    const bool isToday = then.tm_year == now.tm_year && then.tm_yday == now.tm_yday;
    return Write(then, isToday ? "%H:%M" : "%d/%m/%Y %H:%M");
}

std::string AgeText(std::int64_t age, bool withSeconds) {
    // From the largest down, as the first unit that fits is taken. A year has 360 days here,
    // twelve of these months, so "12 M" never appears.
    constexpr std::pair<int, const char*> units[] = {{360 * 86'400, "Y"}, {30 * 86'400, "M"}, {86'400, "D"},
                                                     {3600, "h"},         {60, "m"},          {1, "s"}};
    const std::int64_t seconds = age / 1000;
    for (const auto& [length, unit] : units)
        if (seconds >= length && (length > 1 || withSeconds))
            return Translations::Count(seconds / length, Text("Unit ", unit));
    return Translations::Get("Now");
}
