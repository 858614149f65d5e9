#pragma once

#include <cstdint>
#include <string>

// Times as people read them, in their own time zone. They are given in milliseconds since 1970.

std::string DateText(std::int64_t time); // "December 24, 2026", as the player's language has it
std::string TimeText(std::int64_t time); // "21:40"; with the date when that isn't today

std::string CountdownText(std::int64_t left); // milliseconds: "1d 2h 3m 4s"
std::string ClockText(float seconds);         // of a game: "1:05"

/// How many milliseconds ago something was, in their largest unit: "3 h". "Now" when it is less than the smallest one,
/// which is a minute or, if wanted, a second.
std::string AgeText(std::int64_t age, bool withSeconds = false);
