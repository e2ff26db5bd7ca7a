#include "character/feet/freeFallCharacterActivator.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"

void freeFallCharacterActivator::frame() {
    if (!checkCharacterFallEnabled || freeFallPaused || !mainPlayerController) return;
    playerController& c = *mainPlayerController;
    if (!checkingFreeFall) {
        if (c.playerOnGround || c.currentAirID != regularAirID) return;
        checkingFreeFall = true;
        lastTimeFalling.setToNow();
    } else if (!freeFallActive) {
        if (!lastTimeFalling.hasElapsed(minTimeOnAirToActivateFreeFall)) checkingFreeFall = !c.playerOnGround && !isBusyInAir();
        else if (c.currentAirID == regularAirID) activateFreeFall();
        else checkingFreeFall = false;
    } else {
        const bool isOver = c.playerOnGround || c.isPlayerAiming() || c.lastDoubleJumpTime != lastTimeJump || isBusyInAir();
        if (isOver || c.currentAirID != freeFallID) disableFreeFallActiveState();
    }
}

bool freeFallCharacterActivator::isBusyInAir() const {
    const playerController& c = *mainPlayerController;
    const bool floats =
            c.gravityPowerActive || c.isPlayerOnFFOrZeroGravityModeOn() || c.choosingGravityDirection || c.isGravityForcePaused();
    const bool movesOtherwise = c.wallRunningActive || c.swimModeActive || c.sphereModeActive;
    return c.actionActive || floats || movesOtherwise;
}

void freeFallCharacterActivator::activateFreeFall() {
    freeFallActive = true;
    mainPlayerController->setCurrentAirIDValue(freeFallID);
    lastTimeJump = mainPlayerController->lastDoubleJumpTime;
    if (!setNewCameraStateOnFreeFallActive || !mainPlayerCamera) return;
    previousCameraState = mainPlayerCamera->currentStateName;
    if (!mainPlayerCamera->firstPersonActive && mainPlayerCamera->isCameraTypeFree())
        mainPlayerCamera->hold(newCameraStateOnFreeFall, this);
}

void freeFallCharacterActivator::disableFreeFallActiveState() {
    checkingFreeFall = freeFallActive = false;
    if (mainPlayerController && mainPlayerController->currentAirID == freeFallID) mainPlayerController->setCurrentAirIDValue(regularAirID);
    if (mainPlayerCamera) mainPlayerCamera->letGo(this);
}

void freeFallCharacterActivator::setFreeFallPausedState(bool state) {
    freeFallPaused = state;
    if (freeFallActive) disableFreeFallActiveState();
}
