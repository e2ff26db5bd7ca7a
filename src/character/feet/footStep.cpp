#include "character/feet/footStepManager.h"
#include "character/locomotion/playerController.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"

void footStep::created() {
    if (!mainFootStepManager) mainFootStepManager = object().getAbove<footStepManager>();
    if (!playerControllerManager) playerControllerManager = object().getAbove<playerController>();
}

void footStep::triggerEntered(ref<collider> other) {
    if (!footStepEnabled || !mainFootStepManager || !mainFootStepManager->stepsEnabled) return;
    if (other->isTrigger || !layer.has(other->object().layer())) return;
    const bool running = playerControllerManager && playerControllerManager->running;
    if (now() <= lastTimeStep + (running ? waitTimeBetwennRunSteps : waitTimeBetweenWalkSteps)) return;
    lastTimeStep = now();
    const auto clip = mainFootStepManager->getSound(object().transform.position(), &other->object(), footSide);
    if (mainFootStepManager->soundsEnabled) playSound(clip);
}

void footStep::playSound(ref<soundClip> clip) {
    if (clip && audioSource) audioSource->playOnce(clip, randomFloat(volumeRange.x, volumeRange.y));
}

void footStep::setOriginalStepVolume() {
    if (mainFootStepManager) volumeRange = mainFootStepManager->feetVolumeRangeClamps;
}

routine footStep::setStepEnabledLater(bool state, float delay) {
    if (delay > 0) co_await seconds(delay);  // else at once, also while being switched off
    footStepEnabled = state;
}
