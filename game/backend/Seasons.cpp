#include "game/backend/Seasons.h"

#include "game/backend/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/Stored.h"
#include "game/startup/NetworkChecker.h"
#include "platform/animation/Animation.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/base/Words.h"

#include <chrono>

static const Register<RamadanManager> registerRamadanManager;
static const Register<RamadanEnabled> registerRamadanEnabled;

static constexpr Stored<int, Preferences> season{"Ramadan"};
static constexpr Stored<std::string, Preferences> storedEvents{"Ramadan_EventData", R"({"Events":[]})"};

namespace {

struct EventInfo {
    std::string Name;

    static void Describe(Description<EventInfo>& event) { event.Fields<&EventInfo::Name>(); }
};
struct EventData {
    std::vector<EventInfo> Events;

    static void Describe(Description<EventData>& data) { data.Fields<&EventData::Events>(); }
};

/// When it begins this week, month or year; none if this one doesn't have that day.
std::optional<std::int64_t> StartOf(const ScheduledEvent::Times& times, std::int64_t start, std::int64_t now) {
    using namespace std::chrono;
    const auto dateOf = [](std::int64_t time) {
        return year_month_day(floor<days>(sys_time<milliseconds>(milliseconds(time))));
    };
    const year_month_day first = dateOf(start), today = dateOf(now);
    year_month_day moved = first;
    if (times.repeat == ScheduledEvent::Yearly) moved = today.year() / first.month() / first.day();
    if (times.repeat == ScheduledEvent::Monthly) moved = today.year() / today.month() / first.day();
    if (times.repeat == ScheduledEvent::Weekly) {
        // On today's weekday, within the week that begins with the first start's day of the month.
        const int passed = int(unsigned(today.day())) - int(unsigned(first.day()));
        moved = year_month_day(sys_days(today) - days(passed >= 7 ? passed / 7 * 7 : 0));
    }
    if (!moved.ok()) return std::nullopt;
    return duration_cast<milliseconds>(sys_days(moved).time_since_epoch()).count() + start % Calendar::Day;
}

} // namespace

std::vector<std::string> EventsAt(double now, const ScheduleReply& schedule) {
    const std::int64_t time = Calendar::ToMilliseconds(now);
    std::vector<std::string> names;
    for (const ScheduledEvent& event : *schedule.Events) {
        const auto first = ReadNumber<std::int64_t>(event.time.start_time);
        const auto duration = ReadNumber<std::int64_t>(event.time.duration);
        if (!first || !duration) throw std::runtime_error("the times of " + event.name + " make no sense");
        const auto start = StartOf(event.time, *first, time);
        if (event.enable && start && time > *start && time - *start < *duration) names.push_back(event.name);
    }
    return names;
}

bool RamadanManager::IsSeason() { return season != 0; }

bool RamadanManager::HasEvent(std::string_view name) {
    const auto data = FromJson<EventData>(storedEvents.Get());
    return data && std::ranges::count(data->Events, name, &EventInfo::Name) > 0;
}

/// What the player's clock would show if it were as right as the servers'.
static double RightTime(const WebReply& answer) {
    const auto servers = ReadNumber<std::int64_t>(answer.error.empty() ? Trimmed(answer.body) : "");
    return servers ? Calendar::ToLocal(Calendar::FromMilliseconds(*servers)) : Calendar::LocalNow();
}

Routine RamadanManager::FollowDays() {
    for (;;) {
        const double day = Calendar::Today();
        co_await StartRoutine(AskServers()); // an error ends only this one
        for (RamadanEnabled* const thing : std::vector(RamadanEnabled::all)) thing->StartEventLogic();
        while (Calendar::Today() == day) co_await RealSeconds(10);
    }
}

Routine RamadanManager::AskServers() {
    co_await Until(NetworkChecker::CheckInternetConnection);
    const WebReply answer = co_await WebRequest(ConfigFile::InformationServer() + "on_ramadan.jsp", WithGame({}));
    if (answer.error.empty()) season = Trimmed(answer.body) == "true";

    const Questions::GetSchedule question{ConfigFile::UserId()};
    const auto schedule = co_await Ask(question);
    if (!schedule || !schedule.Events) co_return; // what was known still holds
    const double now = RightTime(co_await WebRequest(ConfigFile::SERVER_URL() + "get_time.jsp", WithGame({})));
    EventData data;
    for (const std::string& name : EventsAt(now, schedule)) data.Events.push_back({name});
    storedEvents = ToJson(data);
}

void RamadanEnabled::Describe(Description<RamadanEnabled>& thing) {
    using R = RamadanEnabled;
    thing.Fields<&R::Enable, &R::OnEvent, &R::ApplyTo, &R::eventAnimation>();
    thing.Messages<&R::StartEventLogic, &R::PlayAnimation>();
}

void RamadanEnabled::OnCreate() {
    all.push_back(this);
    StartEventLogic();
}

void RamadanEnabled::StartEventLogic() {
    const bool isOn = OnEvent.empty() ? RamadanManager::IsSeason() : RamadanManager::HasEvent(OnEvent);
    for (const Ref<Object>& other : ApplyTo)
        if (other) other->SetActive(isOn == Enable);
    object.SetActive(isOn == Enable);
}

void RamadanEnabled::PlayAnimation() {
    if (object.IsActive() && eventAnimation) eventAnimation->Play(eventAnimation->clip);
}
