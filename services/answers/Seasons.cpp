#include "game/backend/messages/Seasons.h"
#include "platform/base/Calendar.h"
#include "platform/base/Debug.h"
#include "services/LocalClock.h"
#include "services/answers/Answers.h"

#include <chrono>

using namespace std::chrono;

/// Its months are counted by the moon: in these years it begins about there, and lasts 30 days.
constexpr year_month_day Ramadans[] = {2026y / 2 / 18,  2027y / 2 / 8,   2028y / 1 / 28,  2029y / 1 / 16,
                                       2030y / 1 / 5,   2030y / 12 / 26, 2031y / 12 / 15, 2032y / 12 / 4,
                                       2033y / 11 / 23, 2034y / 11 / 12};

std::string IsItRamadan(const Form&, Services&) {
    const sys_days today = floor<days>(sys_seconds(seconds(LocalClock::Seconds() + LocalClock::Zone())));
    const auto isNow = [&](sys_days first) { return today >= first && today < first + days(30); };
    return std::ranges::any_of(Ramadans, isNow) ? "true" : "false";
}

static std::string Milliseconds(sys_days day) {
    return Text(static_cast<long long>(duration_cast<milliseconds>(day.time_since_epoch()).count()));
}

ScheduleReply Answer(const Questions::GetSchedule&, Services&) {
    constexpr char ThreeDays[] = "259200000";
    ScheduleReply reply;
    reply.Events.emplace();
    for (const sys_days first : Ramadans)
        reply.Events->push_back({"Eid", true, {ScheduledEvent::Never, Milliseconds(first + days(30)), ThreeDays}});
    return reply;
}
