#pragma once

#include <atomic>

/// Keep one of these while somebody outside is being waited for, a server above all. A run that goes as fast as the
/// machine can then goes no faster than the clock on the wall, or every answer would come too late.
class WallClock {
public:
    WallClock() { ++count; }
    ~WallClock() { --count; }
    WallClock(const WallClock&) = delete;
    WallClock& operator=(const WallClock&) = delete;

    static bool IsNeeded() { return count > 0; }

private:
    static inline std::atomic<int> count;
};
