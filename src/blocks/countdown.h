#pragma once
#include "platform/math/text.h"
#include <cmath>

// Time that runs out, as players see and hear it.

/// "02:05"; what is left of a second is not shown.
inline std::string clockText(float seconds) {
    const int minutes = static_cast<int>(std::floor(seconds / 60)),
              remainder = static_cast<int>(std::floor(seconds - static_cast<float>(minutes) * 60));
    const auto twoDigits = [](int number) { return (number >= 0 && number < 10 ? "0" : "") + toText(number); };
    return twoDigits(minutes) + ":" + twoDigits(remainder);
}

/// Whether it ticks between these two: once in each of the last seconds, shortly before that is over.
inline bool isTickBetween(float previousRemaining, float remaining, float tickThreshold) {
    return remaining - 1 <= tickThreshold && std::floor(previousRemaining - 0.1f) > std::floor(remaining - 0.1f);
}
