#include "character/actions/pauseAnimationSystem.h"
#include "character/locomotion/playerController.h"

void pauseAnimationSystem::Snapshot::Update() {
    localPosition = transform->localPosition();
    localRotation = transform->localRotation();
}

void pauseAnimationSystem::setPauseAnimationActiveState(bool state) {
    if (state && !pauseAnimationEnabled) return;
    if (state && !pauseAnimationActive) snapshots.clear();
    pauseAnimationActive = state;
}

/// After the animation pass has written the bones, which goes on each frame: so nothing has to be put back.
void pauseAnimationSystem::lateFrame() {
    if (!pauseAnimationActive) return;
    if (animator && !animator->isEnabled()) return snapshots.clear();  // a limp body falls
    const double interval = 1.0 / std::max(numberOfFrames, 1);
    if (snapshots.empty() || updateTime.hasElapsed(interval)) {
        snapshots.empty() ? updateTime.setToNow() : updateTime.advanceToDueTime(interval);
        snapshots.clear();
        for (const auto& bone : transformList)
            if (bone) snapshots.emplace_back(bone).Update();
    }
    for (const auto& s : snapshots)
        if (s.transform) s.transform->setLocalPose(s.localPosition, s.localRotation);
}

void pauseAnimationSystem::activatPauseAnimationXSeconds(float pauseDuration) {
    endPause();
    if (pauseAnimationEnabled) pauseRoutine = activatPauseAnimationXSecondsRoutine(pauseDuration);
}

routine pauseAnimationSystem::activatPauseAnimationXSecondsRoutine(float pauseDuration) {
    if (!pauseAnimatorStateInsteadOfReduceFrames) {
        currentPause = pause::pose;
        setPauseAnimationActiveState(true);
    } else if (mainPlayerController) {
        currentPause = pause::animation;
        ownsSpeedOverride = !mainPlayerController->overrideAnimationSpeedActive;
        previousSpeed = 1;
        if (ownsSpeedOverride) {
            previousSpeed = mainPlayerController->getAnimSpeedMultiplier();
            mainPlayerController->setOverrideAnimationSpeedActiveState(true);
            mainPlayerController->setReducedVelocity(0);
        }
    }
    co_await seconds(pauseDuration);
    endPause();
}

void pauseAnimationSystem::endPause() {
    pauseRoutine.stop();
    const pause previous = std::exchange(currentPause, pause::none);
    if (previous == pause::pose) setPauseAnimationActiveState(false);
    if (previous != pause::animation || !mainPlayerController) return;
    const bool isFrozen = mainPlayerController->getAnimSpeedMultiplier() == 0;  // else somebody has set another speed meanwhile
    if (ownsSpeedOverride || isFrozen) mainPlayerController->setOverrideAnimationSpeedActiveState(false);
    if (isFrozen) mainPlayerController->setReducedVelocity(previousSpeed);
}

void pauseAnimationSystem::storeCharacterBones() {
    using enum bodyBone;
    for (const bodyBone b : {head, neck, chest, spine, hips, rightLowerArm, leftLowerArm, rightHand, leftHand, rightLowerLeg, leftLowerLeg,
                 rightFoot, leftFoot, rightToes, leftToes})
        if (const auto bone = animator->bone(b)) transformList.push_back(bone);
}
