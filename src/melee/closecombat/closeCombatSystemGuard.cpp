// The fists go up and down, and catch blows.
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "platform/animation/animator.h"

using held = playerController::held;

// The mode

void closeCombatSystem::setCurrentPlayerMode(bool state) {
    if (std::exchange(currentPlayerMode, state) == state) return;
    if (!state) {
        fistsRaisedAutomatically = false;
        guardResumeRoutine.stop();
        disableBlockStateInProcess();
        attackPauseRoutine.stop();
        attackInputPaused = false;
    }
    if (state || !combatPlaying) enableOrDisableCloseCombatTriggers(state);
    if (playerControllerManager) state ? enterStance() : leaveStance();
    checkEventsOnStateChange(state);
}

void closeCombatSystem::checkEventsOnStateChange(bool state) {
    if (useEventsOnStateChange) state ? evenOnStateEnabled() : eventOnStateDisabled();
}

void closeCombatSystem::enterStance() {
    playerController& controller = *playerControllerManager;
    if (setCombatIdleID) controller.holdWithValue(held::idleID, this, combatIdleID);
    if (toggleStrafeModeIfRunningActive) controller.hold(held::facingRunDirection, this);
    previousStrafeMode = controller.isStrafeModeActive();
    previousStrafeID = controller.getCurrentStrafeIDValue();
    if (!useStrafeMode) return;
    controller.holdWithValue(held::strafeMode, this, true);
    controller.holdWithValue(held::strafeID, this, strafeIDUsed);
}

void closeCombatSystem::leaveStance() {
    playerController& controller = *playerControllerManager;
    if (useStrafeMode && !setPreviousStrafeModeOnDisableMode) controller.setOriginalLookAlwaysInCameraDirectionState();
    controller.hold({held::idleID, held::facingRunDirection, held::strafeMode, held::strafeID}, this, false);
    previousStrafeMode = false;
    previousStrafeID = -1;
}

void closeCombatSystem::checkLookAtTargetActiveState() {
    if (!currentPlayerMode || !activateStrafeModeOnLockOnTargetActive || !playerControllerManager) return;
    playerControllerManager->holdWithValue(held::strafeMode, this, playerControllerManager->isPlayerLookingAtTarget());
}

void closeCombatSystem::checkLookAtTargetDeactivateState() {
    if (currentPlayerMode && activateStrafeModeOnLockOnTargetActive && playerControllerManager)
        playerControllerManager->holdWithValue(held::strafeMode, this, false);
}

// The guard

void closeCombatSystem::inputSetBlockState(bool state) {
    if (!state) return disableBlockStateInProcess();   // a key that is let go of wants no guard, whatever goes on
    if (blockActive || blockActivePreviously) return;  // it is up, or on its way
    const bool shouldRaiseFists = alwaysRaiseFistsToBlock || (mainMatchPlayerToTargetSystem && mainMatchPlayerToTargetSystem->hasTarget());
    if (blockEnabled && !blockInputPaused && shouldRaiseFists) tryRaiseFists();
    if (!canUseCombat() || !blockEnabled || blockInputPaused) return;
    if (!combatPlaying) return setBlockActiveState(true);
    blockActivePreviously = true;
    tryResumeGuard();
}

void closeCombatSystem::setBlockActiveState(bool state) {
    if (!state) return disableBlockState();
    if (!blockEnabled || combatPlaying) return;
    setState(states::blocking);
    blockActivePreviously = false;
    block.raise(mainHealth, {blockProtection(), useMaxBlockRangeAngle, maxBlockRangeAngle, blockID});
    if (playerControllerManager) playerControllerManager->activateCustomAction(blockActionName);
    checkEventsOnBlockDamage(true);
}

void closeCombatSystem::disableBlockState() {
    if (!blockActive) return;
    setState(states::idle);
    block.lower();
    if (playerControllerManager) playerControllerManager->stopCustomAction(blockActionName);
    checkEventsOnBlockDamage(false);
}

void closeCombatSystem::disableBlockStateInProcess() {
    blockActivePreviously = false;
    disableBlockState();
}

bool closeCombatSystem::isBlockPressed() const {
    return playerInput && playerInput->isKeyboardButtonPressed(mainMeleeCombatAxesInputName, mainMeleeCombatBlockInputName);
}

void closeCombatSystem::checkIfBlockActive() {
    if (blockActive) setBlockActiveState(true);
}

void closeCombatSystem::checkIfBlockInputIsCurrentlyInUse() {
    const bool pressed = isBlockPressed();
    logDebug(pressed ? "block is being pressed" : "block is not being pressed, disabling block.");
    if (!pressed) disableBlockStateInProcess();
}

void closeCombatSystem::checkEventsOnBlockDamage(bool state) {
    if (useEventsOnBlockDamage) state ? eventOnBlockActivate() : eventOnBlockDeactivate();
}

float closeCombatSystem::blockProtection() const {
    return generalBlockProtectionMultiplier
            * (reducedBlockDamageProtectionActive ? reducedBlockDamageProtectionAmount : blockDamageProtectionAmount);
}

void closeCombatSystem::setBlockDamageProtectionValue(bool isReduced) {
    reducedBlockDamageProtectionActive = isReduced;
    if (blockActive) block.setProtection(blockProtection());
}

// Up again after a blow

void closeCombatSystem::tryResumeGuard() {
    if (blockActivePreviously && !blockInputPaused && (!combatPlaying || hitWindowsPassed)) guardResumeRoutine = resumeGuard();
}

routine closeCombatSystem::resumeGuard() {
    co_await seconds(0.3);
    co_await until([this] { return canUseCombat() || !blockActivePreviously; });
    const auto activeCombo = runningCombo();
    if (!blockActivePreviously || blockInputPaused || (activeCombo && hasBufferedAttack(*activeCombo)))
        co_return;  // the next blow resumes it
    disableCombat();
    setBlockActiveState(true);
}

void closeCombatSystem::disableBlockInputPausedStateWithDuration(float pauseDuration) { blockPauseRoutine = pauseBlockFor(pauseDuration); }

routine closeCombatSystem::pauseBlockFor(float pauseDuration) {
    {
        const scopedFlag paused(blockInputPaused, blockPauseRoutine);
        co_await seconds(pauseDuration);
    }
    tryResumeGuard();
}

/// Lets the stance of the guard go before its clip is over.
routine closeCombatSystem::cancelBlockReaction() {
    if (!animator) co_return;
    animator->setBool(cancelBlockReactionStateName, true);
    co_await seconds(0.3);
    if (animator) animator->setBool(cancelBlockReactionStateName, false);
}
