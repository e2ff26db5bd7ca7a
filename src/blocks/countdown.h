#pragma once
#include "platform/math/text.h"
#include <cmath>

// Time that runs out, as players see and hear it.

/// "02:05"; what is left of a second is not shown.
inline std::string clockText(float seconds) {
    const int minutes = static_cast<int>(std::floor(seconds / 60)), rest = static_cast<int>(std::floor(seconds - static_cast<float>(minutes) * 60));
    const auto twoDigits = [](int number) { return (number >= 0 && number < 10 ? "0" : "") + toText(number); };
    return twoDigits(minutes) + ":" + twoDigits(rest);
}
/// Whether it ticks between these two moments: once for each of the last seconds, shortly before it is over.
inline bool ticks(float before, float after, float lowerThan) { return after - 1 <= lowerThan && std::floor(before - 0.1f) > std::floor(after - 0.1f); }
