#include "platform/base/Calendar.h"

#include "platform/base/Numbers.h"

#include <chrono>
#include <cmath>
#include <ctime>

static constexpr double DaysBefore1970 = 25'569;

std::int64_t Calendar::Milliseconds() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

std::string Calendar::Stamp() { return std::to_string(Milliseconds()); }
std::int64_t Calendar::ReadStamp(std::string_view stamp) { return ReadNumber<std::int64_t>(stamp).value_or(0); }

double Calendar::FromMilliseconds(std::int64_t since1970) {
    return static_cast<double>(since1970) / double(Day) + DaysBefore1970;
}

std::int64_t Calendar::ToMilliseconds(double days) { return std::llround((days - DaysBefore1970) * double(Day)); }

double Calendar::Now() { return FromMilliseconds(Milliseconds()); }
double Calendar::LocalNow() { return ToLocal(Now()); }

double Calendar::Today() { return std::floor(LocalNow()); }

double Calendar::ToLocal(double utcDays) {
    const auto seconds = static_cast<std::time_t>(std::floor(ToMilliseconds(utcDays) / 1000.0));
    std::tm local = {}; // knows summer time at that date
    localtime_r(&seconds, &local);
    return utcDays + local.tm_gmtoff / 86'400.0;
}
