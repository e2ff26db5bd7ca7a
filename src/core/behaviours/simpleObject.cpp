#include "core/behaviours/simpleObject.h"
#include "blocks/runClip.h"

void simpleObject::start() { player = object().get<clipPlayer>(); }

void simpleObject::frame() {
    if (!working || !player || player->isPlaying(animationName)) return;
    runClip(*player, animationName, player->speed(animationName) == -1);
}
