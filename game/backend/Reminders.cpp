#include "game/backend/Reminders.h"

#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "platform/base/Calendar.h"
#include "platform/base/Random.h"
#include "platform/base/Table.h"
#include "platform/device/Device.h"

static const Register<LocalNotificationWrapper> registerLocalNotificationWrapper;

namespace {

struct Reminder {
    int Day = 0;      // of the week, from Sunday
    double Time = 20; // hours
    std::vector<std::string> Messages;

    static void Describe(Description<Reminder>& reminder) {
        reminder.Fields<&Reminder::Day, &Reminder::Time, &Reminder::Messages>();
    }
};
const RegisterTable<std::vector<Reminder>> registerReminders("notifications");

} // namespace

std::vector<std::string> RemindersBetween(double before, double now) {
    std::vector<std::string> due;
    for (const Reminder& reminder : Table<std::vector<Reminder>>("notifications")) {
        constexpr int FirstDay = 6; // 1899-12-30 was a Saturday
        const double today = std::floor(now);
        const double time = today + reminder.Time / 24;
        const bool isItsDay = (int(today) + FirstDay) % 7 == reminder.Day;
        if (isItsDay && before < time && time <= now && !reminder.Messages.empty())
            due.push_back(reminder.Messages[std::size_t(Random::Below(int(reminder.Messages.size())))]);
    }
    return due;
}

void LocalNotificationWrapper::OnStart() { looked = Calendar::LocalNow(); }

void LocalNotificationWrapper::OnFrame() {
    constexpr double Minute = 1 / 1440.0;
    const double now = Calendar::LocalNow();
    if (now < looked + Minute) return;
    for (const std::string& text : RemindersBetween(std::exchange(looked, now), now))
        Device::Notify(ConfigFile::AppName, Translations::Get(text, Translations::CurrentLanguage()));
}
