#include "platform/time/date.h"
#include <chrono>
#include <ctime>

constexpr std::int64_t tenths = 10'000'000, until1970 = 62'135'596'800, isLocal = std::int64_t(1) << 63, dateBits = ~(std::int64_t(3) << 62);

std::int64_t localDate() {
    using namespace std::chrono;
    const auto sinceEpoch = duration_cast<duration<std::int64_t, std::ratio<1, tenths>>>(system_clock::now().time_since_epoch()).count();
    const std::time_t seconds = sinceEpoch / tenths;
    std::tm here{};
    ::localtime_r(&seconds, &here);
    return (sinceEpoch + (until1970 + here.tm_gmtoff) * tenths) | isLocal;
}
std::string dateText(std::int64_t date) {
    if ((date & dateBits) == 0) return {};
    const std::time_t seconds = (date & dateBits) / tenths - until1970;
    std::tm day{};
    char text[32];
    if (!::gmtime_r(&seconds, &day)) return {};  // it is local already
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M", &day)};
}
