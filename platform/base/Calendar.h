#pragma once

#include <cstdint>

/// Dates as the game keeps them in records: days since the start of 1899-12-30, the time of day being the fraction.
namespace Calendar {

double Now(); // in UTC
double LocalNow();
double ToLocal(double utcDays);

std::int64_t Milliseconds();             // since the start of 1970, in UTC
constexpr std::int64_t Day = 86'400'000; // milliseconds

double FromMilliseconds(std::int64_t since1970);
std::int64_t ToMilliseconds(double days);

} // namespace Calendar
