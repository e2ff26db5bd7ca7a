// How somebody moves with a weapon of this kind in hand, and what others ask or tell the fighter.
#include "blocks/named.h"
#include "blocks/getFrom.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/remoteEventSystem.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/brain/findObjectivesSystem.h"

using held = playerController::held;

// His way of moving

void grabbedObjectMeleeAttackSystem::checkGrabbedWeaponInfoStateAtStart(const std::string& weaponInfoName, bool checkIfWeaponThrown) {
    const auto weaponInfo = currentGrabbedWeaponInfo = lastNamed(grabbedWeaponInfoList, weaponInfoName);
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    if (!weaponInfo || !weapon || (checkIfWeaponThrown && weapon->isObjectThrown())) return;
    if (mainPlayerController) {
        playerController& controller = *mainPlayerController;
        const bool returnedWithoutStrafe = !checkIfWeaponThrown && !weaponInfo->useStrafeMode,
                   resetsStrafe = returnedWithoutStrafe || !removeWeaponsFromManager;
        if (returnedWithoutStrafe && showDebugPrint) logInformation("checking strafe mode when returning thrown weapon", this);
        weapon->setPreviousStrafeModeState(!resetsStrafe && controller.isLookAlwaysInCameraDirectionActive());
        const bool strafes =
                weaponInfo->useStrafeMode || (weaponInfo->activateStrafeModeOnLockOnTargetActive && controller.isPlayerLookingAtTarget());
        if (resetsStrafe) controller.deactivateStrafeMode();
        if (strafes || resetsStrafe) setStrafeModeHeld(strafes);
        if (weaponInfo->toggleStrafeModeIfRunningActive) controller.hold(held::facingRunDirection, this);
        controller.holdWithValue(held::strafeID, this, weaponInfo->strafeIDUsed);
        if (weaponInfo->setNewCrouchID) controller.holdWithValue(held::crouchID, this, weaponInfo->crouchIDUsed);
        if (weaponInfo->setNewMovementID) controller.holdWithValue(held::playerStatusID, this, weaponInfo->movementIDUsed);
        else controller.letGo(held::playerStatusID, this);  // held as if unarmed while the weapon flew
        if (weaponInfo->setSprintEnabledStateWithWeapon) {
            if (!weaponInfo->sprintEnabledStateWithWeapon && controller.isPlayerRunning()) controller.stopSprint();
            weaponInfo->sprintEnabledStateWithWeapon ? controller.setSprintEnabledState(true) : controller.hold(held::sprint, this);
        }
    }
    const ref<sceneObject> weaponObject = &weapon->object();
    if (weaponInfo->useEventsOnGrabDropObject) weaponInfo->eventOnGrabObject();
    if (weaponInfo->useRemoteEventsOnGrabObject) setRemoteEventsOnCurrentMeleeWeapon(weaponInfo->remoteEventOnGrabObject, weaponObject);
}

void grabbedObjectMeleeAttackSystem::checkGrabbedWeaponInfoStateAtEnd() {
    const auto weaponInfo = currentGrabbedWeaponInfo;
    leaveWeaponStance();
    if (weaponInfo)
        callDropEvents(*weaponInfo, currentGrabbedObjectTransform ? ref<sceneObject>(&currentGrabbedObjectTransform->object()) : nullptr);
}

void grabbedObjectMeleeAttackSystem::leaveWeaponStance() {
    const auto weaponInfo = std::exchange(currentGrabbedWeaponInfo, nullptr);
    if (!weaponInfo || !mainPlayerController) return;
    playerController& controller = *mainPlayerController;
    letGoStrafeMode(*weaponInfo);
    controller.hold({held::strafeID, held::crouchID, held::playerStatusID, held::facingRunDirection}, this, false);
    if (weaponInfo->setSprintEnabledStateWithWeapon)
        weaponInfo->sprintEnabledStateWithWeapon ? controller.setOriginalSprintEnabledValue() : controller.letGo(held::sprint, this);
}

void grabbedObjectMeleeAttackSystem::callDropEvents(const grabbedWeaponInfo& weaponInfo, ref<sceneObject> weaponObject) {
    if (weaponInfo.useEventsOnGrabDropObject) weaponInfo.eventOnDropObject();
    if (weaponInfo.useRemoteEventsOnDropObject) setRemoteEventsOnCurrentMeleeWeapon(weaponInfo.remoteEventOnDropObject, weaponObject);
}

void grabbedObjectMeleeAttackSystem::setStrafeModeHeld(bool state) {
    if (mainPlayerController)
        state ? mainPlayerController->holdWithValue(held::strafeMode, this, true) : mainPlayerController->letGo(held::strafeMode, this);
    setStrafeModeOnAISystemState(state);
}

/// Some weapons leave him strafing once they are gone.
void grabbedObjectMeleeAttackSystem::letGoStrafeMode(const grabbedWeaponInfo& weaponInfo) {
    if (weaponInfo.setPreviousStrafeModeOnDropObject) setStrafeModeOnAISystemState(previousStrafeMode);
    else if (weaponInfo.useStrafeMode) mainPlayerController->activateStrafeMode();
    mainPlayerController->letGo(held::strafeMode, this);
}

void grabbedObjectMeleeAttackSystem::setStrafeModeOnAISystemState(bool state) {
    if (mainFindObjectivesSystem) mainFindObjectivesSystem->setStrafeModeActive(state);
}

void grabbedObjectMeleeAttackSystem::checkLookAtTargetActiveState() {
    const auto weaponInfo = currentGrabbedWeaponInfo;
    if (!carryingObject || !weaponInfo || !mainPlayerController) return;
    const playerController& controller = *mainPlayerController;
    const bool looksAtTarget = controller.isPlayerLookingAtTarget(),
               canFaceTarget = !controller.isLockedCameraStateActive() || controller.istargetToLookLocated();
    if (weaponInfo->activateStrafeModeOnLockOnTargetActive && (canFaceTarget || looksAtTarget))
        setStrafeModeHeld(canFaceTarget && looksAtTarget);
    updateBlockShieldState();
}

void grabbedObjectMeleeAttackSystem::checkLookAtTargetDeactivateState() {
    const auto weaponInfo = currentGrabbedWeaponInfo;
    if (!carryingObject || !weaponInfo) return;
    if (weaponInfo->activateStrafeModeOnLockOnTargetActive) setStrafeModeHeld(false);
    updateBlockShieldState();
}

void grabbedObjectMeleeAttackSystem::setStrafeModeState(bool state, int strafeID) {
    if (!mainPlayerController) return;
    if (currentGrabbedWeaponInfo) {
        mainPlayerController->holdWithValue(held::strafeMode, this, state);
        mainPlayerController->holdWithValue(held::strafeID, this, strafeID);
    } else {
        mainPlayerController->activateOrDeactivateStrafeMode(state);
        mainPlayerController->setCurrentStrafeIDValue(strafeID);
    }
}

void grabbedObjectMeleeAttackSystem::setCurrentCrouchIDValue(int crouchID) {
    if (!mainPlayerController) return;
    currentGrabbedWeaponInfo ? mainPlayerController->holdWithValue(held::crouchID, this, crouchID)
                             : mainPlayerController->setCurrentCrouchIDValue(crouchID);
}

bool grabbedObjectMeleeAttackSystem::isStrafeModeActive() const {
    return mainPlayerController && mainPlayerController->isStrafeModeActive();
}

int grabbedObjectMeleeAttackSystem::getCurrentStrafeID() const {
    return mainPlayerController ? mainPlayerController->getCurrentStrafeIDValue() : 0;
}

int grabbedObjectMeleeAttackSystem::getCurrentCrouchID() const {
    return mainPlayerController ? mainPlayerController->getCurrentCrouchIDValue() : 0;
}

// In the hand, and put away

ref<transform> grabbedObjectMeleeAttackSystem::getCustomGrabbedWeaponReferencePosition() const {
    return currentGrabbedWeaponInfo && currentGrabbedWeaponInfo->useCustomGrabbedWeaponReferencePosition
            ? currentGrabbedWeaponInfo->customGrabbedWeaponReferencePosition
            : nullptr;
}

ref<transform> grabbedObjectMeleeAttackSystem::getCustomReferencePositionToKeepObject() const {
    return currentGrabbedWeaponInfo && currentGrabbedWeaponInfo->useCustomReferencePositionToKeepObject
            ? currentGrabbedWeaponInfo->customReferencePositionToKeepObject
            : nullptr;
}

void grabbedObjectMeleeAttackSystem::setWeaponLocalPose(const ref<transform>& pose) {
    if (pose && currentGrabbedObjectTransform) currentGrabbedObjectTransform->setLocalPose(pose->localPosition(), pose->localRotation());
}

void grabbedObjectMeleeAttackSystem::checkGrabbedMeleeWeaponLocalPositionRotationValues() {
    setWeaponLocalPose(getCustomGrabbedWeaponReferencePosition());
}

void grabbedObjectMeleeAttackSystem::checkKeepMeleeWeaponLocalPositionRotationValues() {
    setWeaponLocalPose(getCustomReferencePositionToKeepObject());
}

std::string grabbedObjectMeleeAttackSystem::getCurrentMeleeWeaponTypeName() const {
    return currentGrabbedWeaponInfo ? currentGrabbedWeaponInfo->Name : std::string();
}

std::string grabbedObjectMeleeAttackSystem::getCurrentMeleeWeaponName() const {
    return currentGrabbedWeaponInfo && currentGrabPhysicalObjectMeleeAttackSystem ? currentGrabPhysicalObjectMeleeAttackSystem->weaponName
                                                                                  : std::string();
}

bool grabbedObjectMeleeAttackSystem::isSecondaryAbilityActiveOnCurrentWeapon() const {
    return currentGrabbedWeaponInfo && currentGrabPhysicalObjectMeleeAttackSystem
            && currentGrabPhysicalObjectMeleeAttackSystem->isSecondaryAbilityActive();
}

bool grabbedObjectMeleeAttackSystem::setDamageTypeAndReactionInfo(const std::string& newBuffObjectName) {
    return currentGrabPhysicalObjectMeleeAttackSystem
            && currentGrabPhysicalObjectMeleeAttackSystem->setDamageTypeAndReactionInfo(newBuffObjectName);
}

void grabbedObjectMeleeAttackSystem::checkEventWhenKeepingOrDrawingMeleeWeapon(bool isKept) {
    if (currentGrabPhysicalObjectMeleeAttackSystem)
        currentGrabPhysicalObjectMeleeAttackSystem->checkEventWhenKeepingOrDrawingMeleeWeapon(isKept);
}

// Drawn and sheathed by who keeps them

void grabbedObjectMeleeAttackSystem::drawOrKeepMeleeWeapon() {
    if (mainMeleeWeaponsGrabbedManager && mainMeleeWeaponsGrabbedManager->meleeWeaponsGrabbedManagerActive)
        mainMeleeWeaponsGrabbedManager->inputDrawOrKeepMeleeWeapon();
}

void grabbedObjectMeleeAttackSystem::drawOrKeepMeleeWeaponWithoutCheckingInputActive() {
    if (mainMeleeWeaponsGrabbedManager && mainMeleeWeaponsGrabbedManager->meleeWeaponsGrabbedManagerActive)
        mainMeleeWeaponsGrabbedManager->drawOrKeepMeleeWeaponWithoutCheckingInputActive();
}

void grabbedObjectMeleeAttackSystem::checkToKeepWeapon() {
    if (mainMeleeWeaponsGrabbedManager) mainMeleeWeaponsGrabbedManager->checkToKeepWeapon();
}

void grabbedObjectMeleeAttackSystem::checkToKeepWeaponWithoutCheckingInputActive() {
    if (mainMeleeWeaponsGrabbedManager) mainMeleeWeaponsGrabbedManager->checkToKeepWeaponWithoutCheckingInputActive();
}

// Aimed cuts

void grabbedObjectMeleeAttackSystem::inputEnableOrDisableCuttingMode() {
    if ((currentState != states::ready && currentState != states::cutting) || playerIsBusy()) return;
    if (!currentGrabPhysicalObjectMeleeAttackSystem || !currentGrabPhysicalObjectMeleeAttackSystem->canActivateCuttingMode) return;
    enableOrDisableCuttingMode(!cuttingModeActive);
}

void grabbedObjectMeleeAttackSystem::enableOrDisableCuttingMode(bool state) {
    if (!state) return endCutting();
    if (!cuttingModeEnabled || currentState != states::ready) return;
    setState(states::cutting);
    if (shieldActive) setShieldParentState(false);
    eventOnCuttingModeStart();
}

/// Also when it is no longer allowed.
void grabbedObjectMeleeAttackSystem::endCutting() {
    if (!cuttingModeActive) return;
    setState(states::ready);
    if (shieldActive) setShieldParentState(true);
    eventOnCuttingModeEnd();
}

// Events

void grabbedObjectMeleeAttackSystem::checkEventOnGrabDropObject(bool isGrabbed) {
    checKEventsHideShowInventoryQuickAccessSlots(isGrabbed);
    if (useEventsOnGrabDropObject) isGrabbed ? eventOnGrabObject() : eventOnDropObject();
}

void grabbedObjectMeleeAttackSystem::checKEventsHideShowInventoryQuickAccessSlots(bool hidesSlots) {
    if (hideInventoryQuickAccessSlotsWhenCarryingMeleeWeapon)
        hidesSlots ? eventOnHideInventoryQuickAccessSlots() : eventOnShowInventoryQuickAccessSlots();
}

void grabbedObjectMeleeAttackSystem::checkEventsIfObjectGrabbed() {
    if (carryingObject) checkEventOnGrabDropObject(true);
}

void grabbedObjectMeleeAttackSystem::setRemoteEventOnCurrentMeleeWeapon(const std::string& remoteEventName) {
    if (carryingObject && currentGrabbedObjectTransform)
        setRemoteEventsOnCurrentMeleeWeapon({remoteEventName}, &currentGrabbedObjectTransform->object());
}

void grabbedObjectMeleeAttackSystem::setRemoteEventsOnCurrentMeleeWeapon(const std::vector<std::string>& remoteEventNameList,
        ref<sceneObject> weaponObject) {
    const auto events = getFrom<remoteEventSystem>(weaponObject);
    if (!events) return;
    logDebug("remote event on weapon activated");
    remoteEventSystem::callEvents(events, remoteEventNameList);
}
