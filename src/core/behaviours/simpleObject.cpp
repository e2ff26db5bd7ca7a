#include "core/behaviours/simpleObject.h"
#include "blocks/runClip.h"

void simpleObject::start() { animationPlayer = object().get<clipPlayer>(); }

void simpleObject::frame() {
    if (!working || !animationPlayer || animationPlayer->isPlaying(animationName)) return;
    runClip(*animationPlayer, animationName, animationPlayer->speed(animationName) == -1);
}
