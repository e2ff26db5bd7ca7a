// Strafing, aiming, first and third person, locked cameras.
#include "camera/playerCamera.h"
#include "character/locomotion/inside/playerController.h"

void playerController::activateOrDeactivateStrafeMode(bool state) {
    lookAlwaysInCameraDirection = state || original.lookAlwaysInCameraDirection;
    lookOnlyIfMoving = !state && original.lookOnlyIfMoving;
}

void playerController::setStrafeModeFromEditor(bool state) {
    lookAlwaysInCameraDirection = state;
    lookOnlyIfMoving = false;
}

void playerController::enableOrDisableAiminig(bool state) {
    if (playerCameraManager && playerCameraManager->firstPersonActive) {
        aimingInFirstPerson = state;
        aimingInThirdPerson = false;
        checkOtherStatesOnAirID(false);
    } else {
        enableOrDisableAimingInThirdPerson(state);
        aimingInFirstPerson = false;
    }
    if (!state) inner->lastTimePlayerUserInput = 0;
}

void playerController::enableOrDisableAimingInThirdPerson(bool state) {
    aimingInThirdPerson = state;
    checkOtherStatesOnAirID(state);
}

/// Aiming in the air has a pose of its own: the regular one is exchanged and put back, unless who flies or swims by then has another.
void playerController::checkOtherStatesOnAirID(bool otherStateActive) {
    if (otherStateActive) {
        if (currentAirID != regularAirboneID) return;
        inner->regularAirboneIDActivePreviously = true;
        currentAirID = regularAirID;
    } else if (!inner->isWeightless() && std::exchange(inner->regularAirboneIDActivePreviously, false) && currentAirID == regularAirID)
        currentAirID = regularAirboneID;
}

void playerController::setCurrentAirIDValue(int newValue) {
    currentAirID = newValue;
    if (aimingInThirdPerson || inner->isWeightless()) checkOtherStatesOnAirID(true);
}

void playerController::setCheckToKeepWeaponAfterAimingWeaponFromShootingState(bool state) {
    checkToKeepWeaponAfterAimingWeaponFromShooting = state;
    if (!state) inner->lastTimeCheckToKeepWeapon.setToNow();
}

bool playerController::isPlayerLookingAtTarget() const { return playerCameraManager && playerCameraManager->lookingAtTarget; }

bool playerController::istargetToLookLocated() const { return playerCameraManager && playerCameraManager->istargetToLookLocated(); }

ref<transform> playerController::getCurrentTargetToLook() const {
    return playerCameraManager ? playerCameraManager->targetToLook : ref<transform>();
}

void playerController::setFirstPersonViewActiveState(bool state) {
    if (!state && crouchSlidingActive) {  // nobody slides seen from outside
        stopCrouchSliding();
        if (getUpAfterCrouchSlidingEnd && crouching) crouch();
    }
    firstPersonActive = state;
    resetHeadBodState();
    if (state) inner->endSprintShake();
    else if (running) setRunnningState(true);
}

void playerController::setLockedCameraState(bool state, bool useTankControlsValue, bool useRelativeMovementToLockedCameraValue) {
    lockedCameraActive = state;
    useTankControls = useTankControlsValue;
    inner->tankModeCurrentlyEnabled = state && useTankControlsValue;
    useRelativeMovementToLockedCamera = useRelativeMovementToLockedCameraValue;
    if (!state) inner->checkCameraDirectionFromLockedToFree = true;
}
