/*
 * Plays a named clip by two flags: the play methods set the speed and ask through playAnimation,
 * and frame starts the clip and marks it with playingAnimation. When the clip is found stopped
 * after that, both flags are cleared, so one request plays it once.
 */
#include "core/behaviours/simpleAnimationSystem.h"
#include "platform/animation/clipPlayer.h"

void simpleAnimationSystem::start() {
    if (!mainAnimation) mainAnimation = object().get<clipPlayer>();
}

void simpleAnimationSystem::switchedOn() {
    if (resetAnimationOnEnable && mainAnimation) mainAnimation->rewind();
}

void simpleAnimationSystem::switchedOff() {
    if (resetAnimationOnDisable && mainAnimation) mainAnimation->rewind();
}

void simpleAnimationSystem::frame() {
    if (!playAnimation || !mainAnimation || mainAnimation->isPlaying(animationName)) return;
    // The clip is not playing here. If it had begun, it is over; if not, it starts now.
    if (playingAnimation) playAnimation = playingAnimation = false;  // begun, and over by now
    else {
        mainAnimation->crossFade(animationName);
        playingAnimation = true;
    }
}

void simpleAnimationSystem::playForwardAnimation() {
    playAnimation = true;
    if (mainAnimation) mainAnimation->setSpeed(animationName, forwardSpeed);
}

void simpleAnimationSystem::playBackwardAnimation() {
    playAnimation = true;
    if (!mainAnimation) return;
    mainAnimation->setSpeed(animationName, -backwardSpeed);
    // Played backward from its beginning a stopped clip would have nowhere to go, so it starts at
    // its end. A running one turns round where it is.
    if (!mainAnimation->isPlaying(animationName)) mainAnimation->setTime(animationName, mainAnimation->length(animationName));
}

void simpleAnimationSystem::playForwardNewAnimation(const std::string& newName) {
    // The name comes first, because the speed is set for the clip of that name.
    animationName = newName;
    playForwardAnimation();
}

void simpleAnimationSystem::playBackwardNewAnimation(const std::string& newName) {
    animationName = newName;
    playBackwardAnimation();
}

void simpleAnimationSystem::playAnimationForwardIfAlreadyInProcess() {
    if (playingAnimation) playForwardAnimation();
}

void simpleAnimationSystem::playAnimationBackwardIfAlreadyInProcess() {
    if (playingAnimation) playBackwardAnimation();
}

void simpleAnimationSystem::rewindAnimation() {
    playBackwardAnimation();
    // frame now takes the request for one not yet begun, and starts the clip once it is not
    // playing.
    playingAnimation = false;
    playAnimation = true;
}
