#pragma once

#include "services/store/Store.h"

/// Whoever plays on his own machine could set its clock forward for tomorrow's rewards. So the days of the services
/// there go on from the time that it was when the machine's start was first noted, until it is started again. They begin
/// at midnight where he lives.
class LocalClock {
public:
    static void Keep(Store& store);

    static std::int64_t Seconds();     // since 1970; without Keep(), as the clock says
    static int Zone() { return zone; } // seconds by which days begin before those in UTC

private:
    static inline std::optional<std::int64_t> start; // of the machine
    static inline int zone = 0;
};
