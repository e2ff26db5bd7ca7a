#include "character/feet/freeFallCharacterActivator.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"

void freeFallCharacterActivator::frame() {
    if (!checkCharacterFallEnabled || freeFallPaused || !mainPlayerController) return;
    playerController& c = *mainPlayerController;
    if (!checkingFreeFall_) {
        if (c.playerOnGround || c.currentAirID != regularAirID) return;
        checkingFreeFall_ = true;
        lastTimeFalling_ = now();
    } else if (!freeFallActive) {
        if (now() <= lastTimeFalling_ + minTimeOnAirToActivateFreeFall) checkingFreeFall_ = !c.playerOnGround && !isBusyInAir();
        else if (c.currentAirID == regularAirID) activateFreeFall();
        else checkingFreeFall_ = false;
    } else {
        const bool over = c.playerOnGround || c.isPlayerAiming() || c.lastDoubleJumpTime != lastTimeJump_;
        if (over && c.currentAirID == freeFallID) c.currentAirID = regularAirID;
        if (over || c.currentAirID != freeFallID) disableFreeFallActiveState();
    }
}
bool freeFallCharacterActivator::isBusyInAir() const {
    const playerController& c = *mainPlayerController;
    return c.actionActive || c.gravityPowerActive || c.isPlayerOnFFOrZeroGravityModeOn() || c.choosingGravityDirection || c.gravityForcePaused
        || c.wallRunningActive || c.swimModeActive || c.sphereModeActive;
}
void freeFallCharacterActivator::activateFreeFall() {
    freeFallActive = true;
    mainPlayerController->currentAirID = freeFallID;
    lastTimeJump_ = mainPlayerController->lastDoubleJumpTime;
    if (!setNewCameraStateOnFreeFallActive || !mainPlayerCamera) return;
    previousCameraState_ = mainPlayerCamera->currentStateName;
    mainPlayerCamera->setCameraStateOnlyOnThirdPerson(newCameraStateOnFreeFall);
}
void freeFallCharacterActivator::disableFreeFallActiveState() {
    checkingFreeFall_ = freeFallActive = false;
    const std::string before = std::exchange(previousCameraState_, "");
    if (setNewCameraStateOnFreeFallActive && mainPlayerCamera && !before.empty()) mainPlayerCamera->setCameraStateOnlyOnThirdPerson(before);
}
void freeFallCharacterActivator::setFreeFallPausedState(bool state) {
    freeFallPaused = state;
    if (!state && freeFallActive) disableFreeFallActiveState();
}
