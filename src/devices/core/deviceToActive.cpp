/*
 * Turns the centres at a rate independent of frame length.
 */
#include "devices/core/deviceToActive.h"

void deviceToActive::frame() {
    if (!activate) return;
    for (const auto& c : centers)
        if (c) c->transform.turn({0, frameTime() * 200, 0});
}
