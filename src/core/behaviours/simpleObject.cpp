#include "core/behaviours/simpleObject.h"
#include "platform/animation/clipPlayer.h"

void simpleObject::start() { player = object().get<clipPlayer>(); }
void simpleObject::frame() {
    if (!working || !player || player->isPlaying(animationName)) return;
    const bool back = player->speed(animationName) != -1;
    player->setSpeed(animationName, back ? -1.f : 1.f);
    if (back) player->setTime(animationName, player->length(animationName));
    player->play(animationName);
}
