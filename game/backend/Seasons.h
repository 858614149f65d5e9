#pragma once

#include "game/backend/messages/Seasons.h"
#include "platform/scene/Object.h"

class Animation;

/// Asks the servers at each start, and on each new day, what is celebrated. Things of the season come and go then.
class RamadanManager final : public Component {
public:
    static bool IsSeason();                      // whether it is Ramadan
    static bool HasEvent(std::string_view name); // that is under way

    static void Describe(Description<RamadanManager>&) {}
    void OnStart() override { StartRoutine(FollowDays()); }

private:
    Routine FollowDays();
    Routine AskServers();
};

/// Shows its object, and others with it, only while something is celebrated, or only while it isn't.
class RamadanEnabled final : public Component {
public:
    bool Enable = true;
    std::string OnEvent; // an event's name; empty: the season
    std::vector<Ref<Object>> ApplyTo;
    Ref<Animation> eventAnimation; // none is fine, too

    void StartEventLogic();
    void PlayAnimation(); // its own clip, from the beginning

    static void Describe(Description<RamadanEnabled>& thing);
    void OnCreate() override;
    void OnDestroy() override { std::erase(all, this); }

    static inline std::vector<RamadanEnabled*> all; // also those that are hidden now
};

/// Those that are under way at that time, in days since the start of 1899-12-30 by the player's clock.
std::vector<std::string> EventsAt(double now, const ScheduleReply& schedule);
