#include "tests/docs/beacon.h"
#include "platform/graphics/lightSource.h"
#include "platform/scene/rules.h"

// Told by --check-data, before anything runs.
static const faults lamps[] = {{[](const beacon& its) { return !its.lamp; }, "it has no light: say its lamp"}};
static const advice blinks[] = {{[](const beacon& its) { return its.period <= 0; }, "it never blinks: say its period"}};

void beacon::start() { blinking = blink(); }

void beacon::stop() { blinking.stop(); }

routine beacon::blink() {
    while (lamp) {  // a reference to what is gone is empty
        lamp->setEnabled(!lamp->isEnabled());
        if (lamp->isEnabled()) onFlash(++flashes);
        co_await seconds(period);
    }
}
