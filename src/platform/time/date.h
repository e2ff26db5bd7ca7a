#pragma once
#include <cstdint>
#include <string>

/// The player's date and time of day now, as saved games store it: tenths of microseconds since the year 1, and in the two
/// highest bits what kind of time it is (2: local).
std::int64_t currentLocalDate();
std::int64_t ticksOf(std::int64_t date);  ///< Without these bits: the later date has more.
// "23/12/26" and "18:05" of such a date; empty for none.
std::string dateText(std::int64_t date);
std::string timeText(std::int64_t date);
