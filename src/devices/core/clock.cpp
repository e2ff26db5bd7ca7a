/*
 * Advances a time of day by scaled frame time and turns the needles to whole seconds, minutes and
 * hours.
 */
#include "devices/core/clock.h"

void clock::start() {
    const auto findIfMissing = [&](ref<sceneObject>& needle, const char* name) {
        if (const auto t = needle ? nullptr : object().transform.find(name)) needle = &t->object();
    };
    findIfMissing(needleSeconds, "seconds");
    findIfMissing(needleMinutes, "minutes");
    findIfMissing(needleHours, "hours");
}

void clock::frame() {
    secInterval += frameTime() * speed;
    // Rounding down also suits a negative speed: -0.25 becomes -1 whole second and 0.75 left over.
    const int wholeSeconds = toInt(std::floor(secInterval));
    secInterval -= static_cast<float>(wholeSeconds);
    constexpr int secondsPerDay = 24 * 60 * 60;
    // Wraps at midnight both ways: two seconds after 23:59:59 is 00:00:01, and one before 00:00:00
    // is 23:59:59.
    const int secondOfDay = ((hours * 60 + minutes) * 60 + seconds + wholeSeconds % secondsPerDay + secondsPerDay) % secondsPerDay;
    hours = secondOfDay / 3600;
    minutes = secondOfDay / 60 % 60;
    seconds = secondOfDay % 60;
    const auto setAngle = [](const ref<sceneObject>& needle, int degrees) {
        if (needle) needle->transform.setLocalEulerAngles({0, static_cast<float>(degrees), 0});
    };
    setAngle(needleSeconds, seconds * 6);
    setAngle(needleMinutes, minutes * 6);
    setAngle(needleHours, hours * 30);
}
