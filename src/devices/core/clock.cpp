#include "devices/core/clock.h"

void clock::start() {
    const auto find = [&](ref<sceneObject>& needle, const char* name) { if (const auto t = needle ? nullptr : object().transform.find(name)) needle = &t->object(); };
    find(needleSeconds, "seconds");
    find(needleMinutes, "minutes");
    find(needleHours, "hours");
}
void clock::frame() {
    secInterval += frameTime() * speed;
    const int passed = toInt(std::floor(secInterval));
    secInterval -= static_cast<float>(passed);
    constexpr int day = 24 * 60 * 60;
    const int now = ((hours * 60 + minutes) * 60 + seconds + passed % day + day) % day;
    hours = now / 3600;
    minutes = now / 60 % 60;
    seconds = now % 60;
    const auto turn = [](const ref<sceneObject>& needle, int degrees) { if (needle) needle->transform.setLocalEulerAngles({0, static_cast<float>(degrees), 0}); };
    turn(needleSeconds, seconds * 6);
    turn(needleMinutes, minutes * 6);
    turn(needleHours, hours * 30);
}
