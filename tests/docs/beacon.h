#pragma once
#include "platform/scene/component.h"

class lightSource;  // enough for a reference

/// Blinks until somebody stops it.
class beacon : public component {
public:
    ref<lightSource> lamp;
    float period = 1;    ///< Seconds from one change to the next.
    event<int> onFlash;  ///< How many there were.

    void stop();

protected:
    void start() override;  // a callback: it is called because it stands here

private:
    routine blink();
    routineSlot blinking;
    int flashes = 0;
};
