#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Dates as the game keeps them in records: days since the start of 1899-12-30, the time of day being the fraction.
namespace Calendar {

double Now(); // in UTC
double LocalNow();
double Today(); // LocalNow() without the time of day
double ToLocal(double utcDays);

std::int64_t Milliseconds();             // since the start of 1970, in UTC
constexpr std::int64_t Day = 86'400'000; // milliseconds

// What players and servers send each other has those as texts.
std::string Stamp();                            // of this moment
std::int64_t ReadStamp(std::string_view stamp); // 0 when it is none

double FromMilliseconds(std::int64_t since1970);
std::int64_t ToMilliseconds(double days);

} // namespace Calendar
