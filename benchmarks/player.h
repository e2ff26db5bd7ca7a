#pragma once
#include "platform/input/scriptedInput.h"
#include "platform/platform.h"
#include <ctime>

/// Of this process alone, or of this thread: others may be at work.
inline double milliseconds(clockid_t whose = CLOCK_PROCESS_CPUTIME_ID) {
    timespec t;
    clock_gettime(whose, &t);
    return static_cast<double>(t.tv_sec) * 1e3 + static_cast<double>(t.tv_nsec) * 1e-6;
}

/// The first player runs in circles and strikes.
inline void frame(scriptedInput& hands) {
    hands.press(keyCode::W);
    hands.moveMouse({10, 0});
    if (gameTime().frame % 40 == 0) hands.tap(keyCode::Mouse0);
    world().runFrame(1 / 60.f);
}
