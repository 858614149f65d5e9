#include "game/backend/Reminders.h"
#include "game/backend/Seasons.h"
#include "platform/animation/Animation.h"
#include "platform/base/Calendar.h"
#include "platform/base/Content.h"
#include "platform/device/Preferences.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"
#include "tests/support/TestServer.h"

#include <chrono>

using namespace std::chrono;

static double At(year_month_day date, double hour) {
    return Calendar::FromMilliseconds(duration_cast<milliseconds>(sys_days(date).time_since_epoch()).count()) +
           hour / 24;
}

TEST_CASE("what is celebrated comes and goes by its schedule") {
    using Event = ScheduledEvent;
    constexpr double Hour = 1;
    const struct {
        int repeat;
        year_month_day start;
        double hour, duration;
        year_month_day day;
        double now;
        bool isOn;
    } cases[] = {
        {Event::Never, 2026y / 3 / 20, 0, 72 * Hour, 2026y / 3 / 22, 12, true},
        {Event::Never, 2026y / 3 / 20, 0, 72 * Hour, 2026y / 3 / 23, 1, false},
        {Event::Yearly, 2020y / 3 / 10, 20, 24 * Hour, 2026y / 3 / 11, 19, true},
        {Event::Yearly, 2020y / 3 / 10, 20, 24 * Hour, 2026y / 3 / 10, 19, false},
        {Event::Yearly, 2020y / 2 / 29, 0, 24 * Hour, 2026y / 2 / 28, 12, false}, // there is no such day
        {Event::Monthly, 2026y / 1 / 31, 0, 24 * Hour, 2026y / 4 / 30, 12, false},
        {Event::Weekly, 2026y / 1 / 3, 20, 4 * Hour, 2026y / 5 / 5, 21, true},
        {Event::Weekly, 2026y / 1 / 3, 20, 4 * Hour, 2026y / 5 / 12, 21, false},
    };
    for (const auto& row : cases) {
        CAPTURE(row.repeat);
        CAPTURE(row.now);
        const auto text = [](double value) { return std::to_string(static_cast<long long>(value)); };
        ScheduleReply schedule;
        schedule.Events = {Event{"party",
                                 true,
                                 {row.repeat, text(double(Calendar::ToMilliseconds(At(row.start, row.hour)))),
                                  text(row.duration * 3'600'000)}}};
        CHECK((EventsAt(At(row.day, row.now), schedule).size() == 1) == row.isOn);
    }
}

TEST_CASE("what is celebrated comes and goes by the servers' date, whatever the player's clock says") {
    const NewMachine machine;
    std::atomic<std::int64_t> time = 0;
    constexpr std::int64_t Eid = 1'000'000 * std::int64_t(1'000'000); // in 2001
    TestServer server([&](const std::string& request) {
        if (request.find("on_ramadan") != request.npos) return TestServer::Page(time < Eid ? " true\n" : "false");
        if (request.find("get_time") != request.npos) return TestServer::Page(std::to_string(time));
        const std::string start = time < Eid ? "soon" : std::to_string(Eid); // a damaged one changes no event
        return TestServer::Page(R"({"Events":[{"name":"Eid","enable":true,"time":{"repeat":0,"start_time":")" + start +
                                R"(","duration":"259200000"}}]})");
    });
    const struct {
        std::int64_t days;
        bool isRamadan, isEid;
    } cases[] = {{-2, true, false}, {1, false, true}, {5, false, false}};
    StartedGame ann("ann", server.Address(""));
    const Object& lanterns = *Object::Spawn("garage/Lanterns"); // she is in the garage already
    for (const auto& [days, isRamadan, isEid] : cases) {
        time = Eid + days * Calendar::Day;
        Object& start = Object::Create("Start");
        start.Add<RamadanManager>();
        CHECK(ann.RunUntil([&, isRamadan = isRamadan, isEid = isEid] {
            return RamadanManager::IsSeason() == isRamadan && RamadanManager::HasEvent("Eid") == isEid &&
                   lanterns.IsActive() == isRamadan;
        }));
        start.Destroy();
    }
    CHECK(ann.game.Logged("the times of Eid make no sense"));
}

TEST_CASE("lanterns hang in the garage while it is their time, and swing when one is touched") {
    const TestFolder folder;
    TestScreen screen;
    for (const bool isTime : {false, true}) {
        Preferences::Set("Ramadan", int(isTime));
        Object& lanterns = *Object::Spawn("garage/Lanterns");
        CHECK(lanterns.IsActive() == isTime);
        if (!isTime) continue;
        Animation& swinging = *lanterns.Get<Animation>();
        screen.game.Run(300);
        CHECK_FALSE(swinging.IsPlaying());
        lanterns.FindChild("Three")->Send("OnPress", true);
        CHECK(swinging.IsPlaying());
    }
}

TEST_CASE("who stays away is reminded three times within a month, and that for three months") {
    Content::Open(CONTENT);
    const auto timesAfter = [](year_month_day day, double hour) {
        std::vector<std::string> times;
        for (const Device::LaterNotice& notice : RemindersAfter(At(day, hour))) {
            const auto seconds = std::time_t(std::llround((notice.time - Calendar::FromMilliseconds(0)) * 86400));
            char text[20];
            times.emplace_back(text, std::strftime(text, sizeof text, "%a %d/%m %H:%M", std::gmtime(&seconds)));
        }
        return times;
    };
    const std::vector<std::string> expected = {"Sun 27/12 19:00", "Mon 04/01 20:00", "Fri 22/01 20:00",
                                               "Sun 21/02 19:00", "Mon 01/03 20:00", "Fri 12/03 20:00",
                                               "Sun 11/04 19:00", "Mon 19/04 20:00", "Fri 07/05 20:00"};
    CHECK(timesAfter(2026y / 12 / 27, 18) == expected);
    const std::vector<std::string> later = timesAfter(2026y / 12 / 27, 20); // the first one has passed
    CHECK(later == std::vector(expected.begin() + 1, expected.end()));
}
