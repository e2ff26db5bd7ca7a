/*
 * Restarts the clip whenever it has ended while working, choosing the direction by whether its
 * speed was -1.
 */
#include "core/behaviours/simpleObject.h"
#include "blocks/playForwardOrBack.h"

void simpleObject::start() { animationPlayer = object().get<clipPlayer>(); }

void simpleObject::frame() {
    if (!working || !animationPlayer || animationPlayer->isPlaying(animationName)) return;
    playForwardOrBack(*animationPlayer, animationName, animationPlayer->speed(animationName) == -1);
}
