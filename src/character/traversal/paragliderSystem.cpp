#include "character/traversal/paragliderSystem.h"
#include "character/locomotion/playerControllerHeld.h"

using held = playerController::held;

// The key

void paragliderSystem::inputSetParagliderActiveState(bool state) {
    isOpeningBuffered = state && !canGlide();
    if (!state) {
        stopCheckingToActivateParagliderRoutine();
        if (paragliderModeActive) enableOrDisableParagliderMode(false);
    } else if (paragliderModeEnabled && canGlide() && !isOpeningPaused()) {
        checkingToActivateParaglider = true;
        checkingToActivateRoutine = openAfterWait();
    }
}

bool paragliderSystem::canGlide() const {
    const playerController& c = *mainPlayerController;
    return !c.playerOnGround && !c.isPlayerOnFFOrZeroGravityModeOn() && !c.wallRunningActive && isBodyFree();
}

bool paragliderSystem::isOpeningPaused() {
    if (useLastTimeParagliderPauseActive)
        useLastTimeParagliderPauseActive = !lastTimeParagliderPauseActive.hasElapsed(useLastTimeParagliderPauseActiveDuration);
    return useLastTimeParagliderPauseActive;
}

void paragliderSystem::setUseLastTimeParagliderPauseActive(float newDuration) {
    useLastTimeParagliderPauseActive = true;
    useLastTimeParagliderPauseActiveDuration = newDuration;
    lastTimeParagliderPauseActive.setToNow();
}

routine paragliderSystem::openAfterWait() {
    co_await seconds(minWaitTimeToActivateParaglider);
    checkingToActivateParaglider = false;
    if (canGlide()) enableOrDisableParagliderMode(true);
}

void paragliderSystem::stopCheckingToActivateParagliderRoutine() {
    checkingToActivateRoutine.stop();
    checkingToActivateParaglider = false;
}

// Open and closed

void paragliderSystem::enableOrDisableParagliderMode(bool state) {
    if (showDebugPrint) logInformation("paraglider " + toText(state), this);
    if (paragliderModeActive == state || (state && (!paragliderModeEnabled || paragliderModePaused))) return;
    if (showDebugPrint) logInformation("setting state", this);
    paragliderModeActive = state;
    playerController& c = *mainPlayerController;
    if (state) {
        installBehavior();
        beginAirMode(paragliderID);
        c.inputStopSlowDownFall();  // the key that slowed it holds the sail now
        c.holdWithValue(held::gravityMultiplier, this, gravityMultiplier);
        c.holdWithValue(held::gravityForce, this, gravityForce);
    } else {
        uninstallBehavior();
        endAirMode(paragliderID);
        c.letGoAll(this);
    }
    c.setSlowFallExternallyActiveState(state);
    stopCameraShake();
    state ? eventOnStateEnabled() : eventOnStateDisabled();
}

void paragliderSystem::disableExternalControllerState() {
    isOpeningBuffered = false;
    closeSail();
}

void paragliderSystem::closeSail() {
    if (checkingToActivateParaglider) stopCheckingToActivateParagliderRoutine();
    if (paragliderModeActive) enableOrDisableParagliderMode(false);
}

void paragliderSystem::setParagliderModePausedState(bool state) {
    paragliderModePaused = state;
    if (state) closeSail();
}

// Under the sail

/// Closed here, since `updateControllerBehavior` isn't called while somebody hangs on a ledge.
void paragliderSystem::step() {
    if (checkingToActivateParaglider && !canGlide()) stopCheckingToActivateParagliderRoutine();
    if (paragliderModeActive && mainPlayerController->isHeld(held::gravity)) enableOrDisableParagliderMode(false);
    if (isOpeningBuffered && !paragliderModePaused && isFallingFast() && canGlide()) {
        isOpeningBuffered = false;
        if (!isOpeningPaused()) enableOrDisableParagliderMode(true);
    }
}

/// Faster than any jump on level ground comes down.
bool paragliderSystem::isFallingFast() const {
    const playerController& c = *mainPlayerController;
    return !c.playerOnGround && !c.gravityPowerActive && dot(mainRigidbody->velocity(), playerTransform->up()) < -1.25f * c.jumpPower;
}

void paragliderSystem::updateControllerBehavior() {
    if (!paragliderModeActive) return;
    playerController& c = *mainPlayerController;
    if (c.playerOnGround || c.swimModeActive || c.wallRunningActive || aimsInThirdPerson()) return enableOrDisableParagliderMode(false);
    c.setLastTimeFalling();
    playerIsMoving = c.isPlayerMoving(0.1f);
    vector3 airMove = c.currentMoveInput * airSpeed + project(mainRigidbody->velocity(), playerTransform->up());
    if (externalForceActive) airMove += externaForceDirection * externalForceAmount;
    c.setExternalForceOnAir(airMove, airControl);
}

// Wind

bool paragliderSystem::isCharacterOnGround() { return !paragliderModeActive || mainPlayerController->playerOnGround; }

void paragliderSystem::setExternalForceActiveState(bool state) {
    externalForcesCounter = std::max(externalForcesCounter + (state ? 1 : -1), 0);
    externalForceActive = externalForcesCounter > 0;
    if (!externalForceActive) externalForceAmount = 0;  // the next zone may have no wind for sails
}

void paragliderSystem::updateExternalForceActiveState(vector3 forceDirection, float forceAmount) {
    externaForceDirection = forceDirection;
    externalForceAmount = forceAmount;
}
