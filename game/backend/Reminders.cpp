#include "game/backend/Reminders.h"

#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "platform/base/Calendar.h"
#include "platform/base/Random.h"
#include "platform/base/Table.h"

#include <chrono>

using namespace std::chrono;

static const Register<LocalNotificationWrapper> registerLocalNotificationWrapper;

static constexpr Stored<bool> areWanted{"reminders", true};

namespace {

struct Reminder {
    int Week = 1;     // after the player was here, up to the fourth
    int Day = 0;      // of the week, from Sunday
    double Time = 20; // hours
    std::vector<std::string> Messages;

    static void Describe(Description<Reminder>& reminder) {
        reminder.Fields<&Reminder::Week, &Reminder::Day, &Reminder::Time, &Reminder::Messages>();
    }
};
const RegisterTable<std::vector<Reminder>> registerReminders("notifications");

sys_days AMonthAfter(sys_days day) {
    const year_month_day date = year_month_day(day) + months(1);
    return date.ok() ? date : date.year() / date.month() / last;
}

} // namespace

std::vector<Device::LaterNotice> RemindersAfter(double now) {
    constexpr sys_days first = 1899y / 12 / 30; // from which the days are counted
    constexpr int rounds = 3;
    std::vector<Device::LaterNotice> notices;
    sys_days start = first + days(int(now)), latest = start;
    for (int round = 0; round < rounds; ++round, start = AMonthAfter(latest)) {
        for (const Reminder& reminder : Table<std::vector<Reminder>>("notifications")) {
            latest = start + weeks(reminder.Week - 1);
            const sys_days day = latest + (weekday(unsigned(reminder.Day)) - weekday(latest)); // the next such day
            const double time = (day - first).count() + reminder.Time / 24;
            if (time <= now || reminder.Messages.empty()) continue;
            const auto& text = reminder.Messages[std::size_t(Random::Below(int(reminder.Messages.size())))];
            notices.push_back({time, Translations::Get(text)});
        }
    }
    return notices;
}

void LocalNotificationWrapper::OnFrame() {
    const std::pair wish(areWanted.Get(), Translations::CurrentLanguage());
    if (std::exchange(areSet, wish) == wish) return;
    Device::NotifyLater(areWanted ? RemindersAfter(Calendar::LocalNow()) : std::vector<Device::LaterNotice>());
}
