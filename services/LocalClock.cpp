#include "services/LocalClock.h"

#include "platform/base/Files.h"

#include <ctime>

namespace {

struct StoredClock {
    std::string id, boot;
    std::int64_t start = 0;
    int zone = 0;

    static void Describe(Description<StoredClock>& clock) {
        clock.Fields<&StoredClock::boot, &StoredClock::start, &StoredClock::zone>();
    }
};

std::int64_t SecondsSinceStart() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return now.tv_sec;
}

} // namespace

void LocalClock::Keep(Store& store) {
    const std::string boot = Files::Read("/proc/sys/kernel/random/boot_id").value_or("");
    const auto noted = store.Change<StoredClock>("this machine", [&](StoredClock& clock) {
        if (std::exchange(clock.boot, boot) == boot) return;
        const std::time_t now = std::time(nullptr);
        std::tm here{};
        localtime_r(&now, &here);
        clock.start = now - SecondsSinceStart();
        clock.zone = int(here.tm_gmtoff);
    });
    start = noted.start;
    zone = noted.zone;
}

std::int64_t LocalClock::Seconds() { return start ? *start + SecondsSinceStart() : std::time(nullptr); }
