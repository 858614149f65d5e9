#pragma once

#include <cstdint>
#include <string_view>

/// The clock that all machines share, in milliseconds since 1970; before the servers have answered, since the room
/// began.
class ServerClock {
public:
    static std::int64_t ServerTime();
    static std::int64_t ServerTimeSeconds() { return ServerTime() / 1000; }
    static void SetServerTime(std::string_view milliseconds);

    /// Milliseconds, of this machine: nobody sets them, and they run while it sleeps.
    static std::int64_t SinceStart();
};
