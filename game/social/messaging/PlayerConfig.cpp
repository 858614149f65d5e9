/*
 * Keeps the end of a ban as a point on the real clock, so that the time left can be worked out
 * whenever a dialog asks for it.
 */
#include "game/social/messaging/PlayerConfig.h"

#include "game/core/text/Translations.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/scene/Time.h"

static double end = 0; // of the ban, in real time

Object* PlayerConfig::TellWhy() { return Dialogs::ShowBanMessage(nullptr, message, timeLeft(), banType); }

void PlayerConfig::SetTimeLeft(std::int64_t milliseconds) { end = Time::RealNow() + double(milliseconds) / 1000; }

// The largest unit that fits wins, and the rest is dropped: 90000 seconds read as 1 day, 7199 as 1
// hour. Less than one whole second gives the empty text.
std::string PlayerConfig::timeLeft() {
    const auto seconds = static_cast<long long>(end - Time::RealNow());
    constexpr struct {
        int length;
        const char* name;
    } Units[] = {{86400, "day(s)"}, {3600, "hour(s)"}, {60, "min(s)"}, {1, "sec(s)"}};
    for (const auto& unit : Units)
        if (seconds >= unit.length) return Translations::Count(seconds / unit.length, unit.name);
    return "";
}

// While end is 0 no time has been set, and isBanned stays as it is. The other bans have no time
// here.
void PlayerConfig::EndIfOver() {
    if (end > 0 && Time::RealNow() >= end) isBanned = false, end = 0;
}

void PlayerConfig::Reset() {
    isBanned = reviewBan = avatarBan = giftBan = false;
    message.clear();
    banType = 0;
    end = 0;
}
