#include "platform/time/date.h"
#include <chrono>
#include <ctime>

constexpr std::int64_t ticksPerSecond = 10'000'000, secondsUntil1970 = 62'135'596'800, localFlag = std::int64_t(1) << 63,
                       tickBits = ~(std::int64_t(3) << 62);

std::int64_t currentLocalDate() {
    using namespace std::chrono;
    const auto ticksSinceEpoch =
            duration_cast<duration<std::int64_t, std::ratio<1, ticksPerSecond>>>(system_clock::now().time_since_epoch()).count();
    const std::time_t seconds = ticksSinceEpoch / ticksPerSecond;
    std::tm localTime{};
    ::localtime_r(&seconds, &localTime);
    return (ticksSinceEpoch + (secondsUntil1970 + localTime.tm_gmtoff) * ticksPerSecond) | localFlag;
}

std::int64_t ticksOf(std::int64_t date) { return date & tickBits; }

static std::string formatted(std::int64_t date, const char* format) {
    if (ticksOf(date) == 0) return {};
    const std::time_t seconds = ticksOf(date) / ticksPerSecond - secondsUntil1970;
    std::tm calendarTime{};
    char text[32];
    if (!::gmtime_r(&seconds, &calendarTime)) return {};  // it is local already
    return {text, std::strftime(text, sizeof text, format, &calendarTime)};
}

std::string dateText(std::int64_t date) { return formatted(date, "%d/%m/%y"); }

std::string timeText(std::int64_t date) { return formatted(date, "%H:%M"); }
