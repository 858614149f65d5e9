/*
 * Keeps the server time at which this machine started and adds the time since then, so one answer
 * is enough and changes of the local date don't matter.
 */
#include "game/multiplayer/ServerClock.h"

#include "platform/base/Numbers.h"
#include "platform/base/Words.h"
#include "platform/net/Rooms.h"

#include <ctime>

static std::optional<std::int64_t> serverStart; // of this machine, by the servers' clock; in milliseconds

std::int64_t ServerClock::SinceStart() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return std::int64_t(now.tv_sec) * 1000 + now.tv_nsec / 1'000'000;
}

std::int64_t ServerClock::ServerTime() {
    return serverStart ? *serverStart + SinceStart() : std::int64_t(Rooms::Client().Clock());
}

void ServerClock::SetServerTime(std::string_view milliseconds) {
    const auto time = ReadNumber<std::int64_t>(Trimmed(milliseconds));
    // Text that isn't a number leaves the clock as it was.
    if (time) serverStart = *time - SinceStart();
}
