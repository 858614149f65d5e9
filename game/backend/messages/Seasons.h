#pragma once

#include "game/backend/messages/Question.h"

#include <optional>
#include <vector>

/// What is celebrated when. The game reads it and the services write it.
struct ScheduledEvent {
    enum Repeat { Never, Weekly = 2, Monthly, Yearly };
    struct Times {
        int repeat = Never;
        std::string start_time, duration; // milliseconds, the first since 1970 by the player's own clock

        static void Describe(Description<Times>& times) {
            times.Fields<&Times::repeat, &Times::start_time, &Times::duration>();
        }
    };
    std::string name;
    bool enable = true;
    Times time;

    static void Describe(Description<ScheduledEvent>& event) {
        event.Fields<&ScheduledEvent::name, &ScheduledEvent::enable, &ScheduledEvent::time>();
    }
};

struct ScheduleReply {
    std::optional<std::vector<ScheduledEvent>> Events; // none in an answer that failed

    static void Describe(Description<ScheduleReply>& reply) { reply.Fields<&ScheduleReply::Events>(); }
};

// ---- Questions ----

namespace Questions {

using GetSchedule = QuestionAbout<ScheduleReply, "TolvaneIAP/get_schedule_event.jsp">;

} // namespace Questions
