#include "core/behaviours/simpleObject.h"
#include "platform/animation/clipPlayer.h"
#include "platform/scene/sceneObject.h"

void simpleObject::start() { player_ = object().get<clipPlayer>(); }
void simpleObject::frame() {
    if (!working || !player_ || player_->isPlaying(animationName)) return;
    const bool back = player_->speed(animationName) != -1;
    player_->setSpeed(animationName, back ? -1.f : 1.f);
    if (back) player_->setTime(animationName, player_->length(animationName));
    player_->play(animationName);
}
