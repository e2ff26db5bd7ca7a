#pragma once
#include "platform/scene/component.h"

/// Shows the time on a dial that looks along its own up: hung on a wall, it lies on its back.
class clock : public component {
public:
    int minutes = 0, hours = 0;
    float speed = 1;                                             ///< Its seconds in a real one.
    ref<sceneObject> needleSeconds, needleMinutes, needleHours;  ///< "seconds", "minutes" and "hours" below it when empty.
    float secInterval = 0;                                       ///< How much of the present second has passed.
    int seconds = 0;

protected:
    void start() override;
    void frame() override;
};

// the C library has a function of that name
namespace reflection {
using clock = class ::clock;
}
