// The guard, with the weapon or with a shield, and where the shield is.
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"

using held = playerController::held;

// Keys

void grabbedObjectMeleeAttackSystem::inputActivateBlock() {
    if (!blockModeEnabled || blockInputPaused || playerIsBusy()) return;
    if (objectThrown) return inputThrowOrReturnObject();
    if (currentState == states::none) blockActivePreviously = false;
    if (currentState == states::attacking) blockActivePreviously = true;
    if (currentState != states::ready || !currentGrabPhysicalObjectMeleeAttackSystem
            || currentGrabPhysicalObjectMeleeAttackSystem->keepGrabbedObjectState)
        return;
    if (!mainPlayerController || mainPlayerController->isPlayerOnGround()) setBlockActiveState(true);
}

/// Whatever goes on, a key that is let go of wants no guard.
void grabbedObjectMeleeAttackSystem::inputDeactivateBlock() {
    blockActivePreviously = false;
    if (blockActive) setBlockActiveState(false);
}

bool grabbedObjectMeleeAttackSystem::isBlockPressed() const {
    return playerInput && playerInput->isKeyboardButtonPressed(mainMeleeCombatAxesInputName, mainMeleeCombatBlockInputName);
}

void grabbedObjectMeleeAttackSystem::checkIfBlockInputIsCurrentlyInUse() {
    const bool pressed = isBlockPressed();
    logDebug(pressed ? "block is being pressed" : "block is not being pressed, disabling block");
    if (!pressed) disableBlockStateInProcess();
}

// Up and down

void grabbedObjectMeleeAttackSystem::setBlockActiveState(bool state) {
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    if (!state) disableBlockState();  // also when the weapon is gone
    else if (weapon && weapon->canUseBlock) raiseBlock();
    updateShieldStateOnAnimator();
}

void grabbedObjectMeleeAttackSystem::raiseBlock() {
    if (currentState != states::ready && currentState != states::blocking) return;
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    setState(states::blocking);
    blockActivePreviously = false;
    const bool strafes = mainPlayerController && mainPlayerController->isStrafeModeActive();
    block.raise(mainHealth, {blockProtection(), weapon.useMaxBlockRangeAngle, weapon.maxBlockRangeAngle, blockID(strafes)});
    enterBlockStance(strafes);
    checkEventsOnBlockDamage(true);
}

void grabbedObjectMeleeAttackSystem::disableBlockState() {
    if (!blockActive) return;
    setState(states::ready);
    leaveBlockStance();
    block.lower();
    checkEventsOnBlockDamage(false);
}

void grabbedObjectMeleeAttackSystem::disableBlockStateInProcess() {
    blockActivePreviously = false;
    if (blockActive) setBlockActiveState(false);
}

void grabbedObjectMeleeAttackSystem::checkIfBlockActive() {
    if (blockActive) setBlockActiveState(true);
}

float grabbedObjectMeleeAttackSystem::blockProtection() const {
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    return generalBlockProtectionMultiplier
            * (reducedBlockDamageProtectionActive ? weapon.reducedBlockDamageProtectionAmount : weapon.blockDamageProtectionAmount);
}

int grabbedObjectMeleeAttackSystem::blockID(bool strafes) const {
    if (!shieldActive || !currentGrabbedWeaponInfo) return currentGrabPhysicalObjectMeleeAttackSystem->blockID;
    return strafes ? currentGrabbedWeaponInfo->shieldIDStrafeMovement : currentGrabbedWeaponInfo->shieldIDFreeMovement;
}

void grabbedObjectMeleeAttackSystem::setBlockDamageProtectionValue(bool isReduced) {
    reducedBlockDamageProtectionActive = isReduced;
    if (blockActive && currentGrabPhysicalObjectMeleeAttackSystem) block.setProtection(blockProtection());
}

void grabbedObjectMeleeAttackSystem::checkEventsOnBlockDamage(bool state) {
    if (useEventsOnBlockDamage) state ? eventOnBlockActivate() : eventOnBlockDeactivate();
}

// How it looks

bool grabbedObjectMeleeAttackSystem::canBlockWithShield() const {
    return shieldActive && currentGrabbedWeaponInfo && currentGrabbedWeaponInfo->weaponCanUseShield;
}

/// While strafing, a shield is held up by the stance (`strafeID`); any other guard plays a custom action.
void grabbedObjectMeleeAttackSystem::enterBlockStance(bool strafes) {
    if (!mainPlayerController) return;
    std::string action;
    if (!canBlockWithShield()) action = currentGrabPhysicalObjectMeleeAttackSystem->blockActionName;
    else if (!strafes) action = currentGrabbedWeaponInfo->regularMovementBlockShieldActionName;
    if (action != currentBlockAction) leaveBlockStance();
    currentBlockAction = action;
    if (!currentBlockAction.empty()) mainPlayerController->activateCustomAction(currentBlockAction);
    if (!currentGrabbedWeaponInfo) return;
    const int stance = currentGrabbedWeaponInfo->strafeMovementBlockShieldID;
    if (!canBlockWithShield()) mainPlayerController->holdWithValue(held::strafeID, this, currentGrabbedWeaponInfo->strafeIDUsed);
    else if (strafes && stance > 0) mainPlayerController->holdWithValue(held::strafeID, this, stance);
}

void grabbedObjectMeleeAttackSystem::leaveBlockStance() {
    const std::string action = std::exchange(currentBlockAction, {});
    if (!mainPlayerController) return;
    if (!action.empty()) mainPlayerController->stopCustomAction(action);
    if (currentGrabbedWeaponInfo) mainPlayerController->holdWithValue(held::strafeID, this, currentGrabbedWeaponInfo->strafeIDUsed);
}

void grabbedObjectMeleeAttackSystem::updateBlockShieldState() {
    if (!blockActive || !canBlockWithShield() || !mainPlayerController) return;
    mainPlayerController->updateStrafeModeActiveState();
    leaveBlockStance();
    const bool strafes = mainPlayerController->isLookAlwaysInCameraDirectionActive();
    block.setBlockID(blockID(strafes));
    enterBlockStance(strafes);
}

void grabbedObjectMeleeAttackSystem::checkDisableHasExitTimeAnimator() { reactionCancelRoutine = cancelBlockReaction(); }

routine grabbedObjectMeleeAttackSystem::cancelBlockReaction() {
    if (!mainAnimator) co_return;
    mainAnimator->setBool(cancelBlockReactionStateName, true);
    co_await seconds(0.2);
    if (mainAnimator) mainAnimator->setBool(cancelBlockReactionStateName, false);
}

// Paused for a while

bool grabbedObjectMeleeAttackSystem::pausesGrabbing() const {
    const bool isPaused = timedAttackPauseActive || blockInputPaused,
               isDropDisabled = objectThrown && disableDropObjectWhenThrownOrReturning;
    return attackInProcess || isPaused || isDropDisabled || holdsEmptyWeapon();
}

void grabbedObjectMeleeAttackSystem::disableBlockInputPausedStateWithDuration(float pauseDuration) {
    blockPauseRoutine = pauseBlockFor(pauseDuration);
}

routine grabbedObjectMeleeAttackSystem::pauseBlockFor(float pauseDuration) {
    {
        const scopedFlag paused(blockInputPaused, blockPauseRoutine);
        co_await seconds(pauseDuration);
    }
    if (!blockActivePreviously) co_return;
    co_await seconds(0.3);
    if (blockActivePreviously) setBlockActiveState(true);
}

// The shield

void grabbedObjectMeleeAttackSystem::setShieldInfo(const std::string& newShieldName, ref<sceneObject> newShieldSceneObject,
        ref<transform> newShieldHandMountPointTransformReference, ref<transform> newShieldBackMountPointTransformReference, bool state) {
    if (blockActive) disableShieldBlockActive();
    currentShieldName = newShieldName;
    currentShieldSceneObject = newShieldSceneObject;
    currentShieldHandMountPointTransformReference = newShieldHandMountPointTransformReference;
    currentShieldBackMountPointTransformReference = newShieldBackMountPointTransformReference;
    carryingShield = state;
    if (!state && shieldCanBeUsedWithoutMeleeWeapon && mainMeleeWeaponsGrabbedManager)  // also what hangs on the back with it
        mainMeleeWeaponsGrabbedManager->unEquipMeleeWeapon(getEmptyWeaponToUseOnlyShield(), false);
}

void grabbedObjectMeleeAttackSystem::dropEmptyWeapon() {
    logDebug("removing empty weapon used only when carrying just the shield");
    if (mainMeleeWeaponsGrabbedManager) mainMeleeWeaponsGrabbedManager->disableCurrentMeleeWeapon(currentGrabbedWeaponInfo->Name);
}

void grabbedObjectMeleeAttackSystem::setShieldActiveState(bool state) {
    shieldActive = state;
    if (!grabbedObjectMeleeAttackActive) {
        if (state && tryDrawEmptyWeapon()) return updateShieldStateOnAnimator();
        shieldActive = false;
    }
    if (currentGrabbedWeaponInfo && !currentGrabbedWeaponInfo->weaponCanUseShield) shieldActive = false;
    if (currentShieldSceneObject) currentShieldSceneObject->setActive(carryingShield);
    setShieldParentState(shieldActive);
    updateShieldStateOnAnimator();
}

/// Who has only a shield draws an invisible weapon, so that he can fight. Drawing it calls `setShieldActiveState` again.
bool grabbedObjectMeleeAttackSystem::tryDrawEmptyWeapon() {
    if (!mainMeleeWeaponsGrabbedManager || mainMeleeWeaponsGrabbedManager->currentMeleeWeaponSheathedOrCarried
            || !shieldCanBeUsedWithoutMeleeWeapon)
        return false;
    if (showDebugPrint) logInformation("not carrying melee weapon, using shield without weapon");
    const std::string emptyWeapon = getEmptyWeaponToUseOnlyShield();
    if (emptyWeapon.empty()) return false;
    eventToActivateMeleeModeWhenUsingShieldWithoutMeleeWeapon();
    mainMeleeWeaponsGrabbedManager->checkMeleeWeaponToUse(emptyWeapon, false);
    return true;
}

std::string grabbedObjectMeleeAttackSystem::getEmptyWeaponToUseOnlyShield() const {
    for (const auto& weaponInfo : grabbedWeaponInfoList)
        if (weaponInfo->isEmptyWeaponToUseOnlyShield) return weaponInfo->Name;
    return {};
}

void grabbedObjectMeleeAttackSystem::drawOrSheatheShield(bool state) {
    if (!currentShieldSceneObject) return;
    if (blockActive) disableShieldBlockActive();
    currentShieldSceneObject->setActive(carryingShield);  // one taken off is still the current one
    if (shieldActive) setShieldParentState(state);
}

void grabbedObjectMeleeAttackSystem::setShieldParentState(bool state) {
    if (!currentShieldSceneObject) return;
    transform& shield = currentShieldSceneObject->transform;
    const auto mountReference = state ? currentShieldHandMountPointTransformReference : currentShieldBackMountPointTransformReference;
    shield.setParent(state ? shieldLeftHandMountPoint : shieldBackMountPoint);
    mountReference ? shield.setLocalPose(mountReference->localPosition(), mountReference->localRotation()) : shield.setLocalPose({}, {});
}

void grabbedObjectMeleeAttackSystem::setShieldActiveFieldValueDirectly(bool state) {
    shieldActive = state;
    updateShieldStateOnAnimator();
}

void grabbedObjectMeleeAttackSystem::disableShieldBlockActive() {
    if (showDebugPrint) logInformation("check disable shield block state");
    setBlockActiveState(false);
}

/// 1: it is in the hand; 2: held up.
void grabbedObjectMeleeAttackSystem::updateShieldStateOnAnimator() {
    if (mainPlayerController) mainPlayerController->setCurrentShieldActiveValue(shieldActive ? blockActive ? 2 : 1 : 0);
}
