#include "devices/core/clock.h"
#include "platform/scene/sceneObject.h"
#include "platform/time/clock.h"

void clock::start() {
    const auto needle = [&](const char* name) { const auto t = object().transform.find(name); return t ? ref<sceneObject>(&t->object()) : nullptr; };
    needleSeconds = needle("seconds");
    needleMinutes = needle("minutes");
    needleHours = needle("hours");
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
