#include "tests/docs/beacon.h"
#include "platform/graphics/lightSource.h"

void beacon::start() { blinking = blink(); }
void beacon::stop() { blinking.stop(); }

routine beacon::blink() {
    while (lamp) {                            // a reference to what is gone is empty
        lamp->setEnabled(!lamp->isEnabled());
        if (lamp->isEnabled()) onFlash(++flashes);
        co_await seconds(period);
    }
}
