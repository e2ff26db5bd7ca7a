// How somebody moves with a weapon of this kind in hand, and what others ask or tell the fighter.
#include "blocks/named.h"
#include "blocks/on.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/remoteEventSystem.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/brain/findObjectivesSystem.h"

using held = playerController::held;

// His way of moving

void grabbedObjectMeleeAttackSystem::checkGrabbedWeaponInfoStateAtStart(const std::string& weaponInfoName, bool checkIfWeaponThrown) {
    // The profile becomes current even if the checks below turn back, as for a weapon in flight.
    // An unknown name leaves it null, and the methods below take null to mean no profile.
    const auto kind = currentGrabbedWeaponInfo = lastNamed(grabbedWeaponInfoList, weaponInfoName);
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    if (!kind || !weapon || (checkIfWeaponThrown && weapon->isObjectThrown())) return;
    if (mainPlayerController) {
        playerController& body = *mainPlayerController;
        // catchObject passes false for checkIfWeaponThrown, which makes a kind that doesn't strafe
        // count as caught. Beginning anew means that strafing is first ended and then set afresh.
        const bool isCaught = !checkIfWeaponThrown && !kind->useStrafeMode, beginsAnew = isCaught || !removeWeaponsFromManager;
        if (isCaught && showDebugPrint) logInformation("checking strafe mode when returning thrown weapon", this);
        // Read before strafe() below can change the answer. When beginning anew, false is noted
        // whatever the body is doing.
        weapon->setPreviousStrafeModeState(!beginsAnew && body.isLookAlwaysInCameraDirectionActive());
        // Some kinds strafe at all times, others only while the player is looking at a target.
        const bool strafes = kind->useStrafeMode || (kind->activateStrafeModeOnLockOnTargetActive && body.isPlayerLookingAtTarget());
        if (beginsAnew) body.deactivateStrafeMode();
        // If he neither strafes nor begins anew, his present mode is left alone.
        if (strafes || beginsAnew) strafe(strafes);
        // From here on the holds are entered under this object, and undoProfile names the same
        // ones to give them back. A hold added here needs its counterpart there.
        if (kind->toggleStrafeModeIfRunningActive) body.hold(held::turningToRun, this);
        body.holdAt(held::strafeID, this, kind->strafeIDUsed);
        // Without a crouch ID of its own, the kind leaves any earlier hold in place; the movement
        // ID below is let go in that case.
        if (kind->setNewCrouchID) body.holdAt(held::crouchID, this, kind->crouchIDUsed);
        if (kind->setNewMovementID) body.holdAt(held::playerStatusID, this, kind->movementIDUsed);
        else body.letGo(held::playerStatusID, this);        // free hands, while it flew
        // Three cases: a kind that doesn't set sprinting leaves it alone, one that allows it
        // switches it on, and one that forbids it stops a run under way and then holds sprinting.
        // undoProfile has a separate way back for each of the last two.
        if (kind->setSprintEnabledStateWithWeapon) {
            if (!kind->sprintEnabledStateWithWeapon && body.isPlayerRunning()) body.stopSprint();
            kind->sprintEnabledStateWithWeapon ? body.setSprintEnabledState(true) : body.hold(held::sprint, this);
        }
    }
    const ref<sceneObject> thing = &weapon->object();
    // The events come last, when the profile is in force, and they are called even if there is no
    // player controller.
    if (kind->useEventsOnGrabDropObject) kind->eventOnGrabObject();
    if (kind->useRemoteEventsOnGrabObject) setRemoteEventsOnCurrentMeleeWeapon(kind->remoteEventOnGrabObject, thing);
}
void grabbedObjectMeleeAttackSystem::checkGrabbedWeaponInfoStateAtEnd() {
    // Kept here because undoProfile empties currentGrabbedWeaponInfo, and the drop events still
    // need the kind.
    const auto kind = currentGrabbedWeaponInfo;
    undoProfile();
    if (kind) tellOfDrop(*kind, currentGrabbedObjectTransform ? ref<sceneObject>(&currentGrabbedObjectTransform->object()) : nullptr);
}
// Gives back what checkGrabbedWeaponInfoStateAtStart took, without telling anybody of a drop.
void grabbedObjectMeleeAttackSystem::undoProfile() {
    // Emptied first, so a second call finds no profile and undoes nothing twice. This happens even
    // without a player controller.
    const auto kind = std::exchange(currentGrabbedWeaponInfo, nullptr);
    if (!kind || !mainPlayerController) return;
    playerController& body = *mainPlayerController;
    endStrafe(*kind);
    body.hold({held::strafeID, held::crouchID, held::playerStatusID, held::turningToRun}, this, false);
    // Mirrors the start: sprinting that was switched on returns to its original value, sprinting
    // that was held is let go.
    if (kind->setSprintEnabledStateWithWeapon) kind->sprintEnabledStateWithWeapon ? body.setOriginalSprintEnabledValue() : body.letGo(held::sprint, this);
}
// Takes the kind as an argument, since by the time checkGrabbedWeaponInfoStateAtEnd calls it there
// is no current one.
void grabbedObjectMeleeAttackSystem::tellOfDrop(const grabbedWeaponInfo& kind, ref<sceneObject> weaponObject) {
    if (kind.useEventsOnGrabDropObject) kind.eventOnDropObject();
    if (kind.useRemoteEventsOnDropObject) setRemoteEventsOnCurrentMeleeWeapon(kind.remoteEventOnDropObject, weaponObject);
}
// Keeps the body and the AI in step. Ending means letting go of the hold, not holding false, so
// this object then has no say in the body's mode. The AI is told even if there is no player
// controller.
void grabbedObjectMeleeAttackSystem::strafe(bool state) {
    if (mainPlayerController) state ? mainPlayerController->holdAt(held::strafeMode, this, true) : mainPlayerController->letGo(held::strafeMode, this);
    setStrafeModeOnAISystemState(state);
}
/// A kind that doesn't give it back leaves him strafing.
void grabbedObjectMeleeAttackSystem::endStrafe(const grabbedWeaponInfo& kind) {
    // Uses mainPlayerController without a check and relies on undoProfile having made it. A kind
    // that gives strafing back tells the AI the earlier state; one that doesn't, but strafes,
    // switches it on for the body itself.
    if (kind.setPreviousStrafeModeOnDropObject) setStrafeModeOnAISystemState(previousStrafeMode);
    else if (kind.useStrafeMode) mainPlayerController->activateStrafeMode();
    // Let go last, so a mode that is to remain is already switched on when the hold ends.
    mainPlayerController->letGo(held::strafeMode, this);
}
void grabbedObjectMeleeAttackSystem::setStrafeModeOnAISystemState(bool state) { if (mainFindObjectivesSystem) mainFindObjectivesSystem->setStrafeModeActive(state); }
void grabbedObjectMeleeAttackSystem::checkLookAtTargetActiveState() {
    const auto kind = currentGrabbedWeaponInfo;
    if (!carryingObject || !kind || !mainPlayerController) return;
    const playerController& body = *mainPlayerController;
    // The camera counts as free if it isn't locked, or is locked and has found a target.
    const bool looks = body.isPlayerLookingAtTarget(), isFree = !body.isLockedCameraStateActive() || body.istargetToLookLocated();
    // Free and looking starts strafing; free and not looking ends it. Locked without a target ends
    // it if he is looking, and otherwise changes nothing.
    if (kind->activateStrafeModeOnLockOnTargetActive && (isFree || looks)) strafe(isFree && looks);
    // The shield is brought up to date for every kind that gets this far, not just for those that
    // strafe on a target.
    updateBlockShieldState();
}
// Needs no player controller of its own, because strafe() does without one.
void grabbedObjectMeleeAttackSystem::checkLookAtTargetDeactivateState() {
    const auto kind = currentGrabbedWeaponInfo;
    if (!carryingObject || !kind) return;
    if (kind->activateStrafeModeOnLockOnTargetActive) strafe(false);
    updateBlockShieldState();
}
// With a profile the values are entered as holds, which undoProfile gives back. Without one they
// are set on the body directly, and undoProfile will not touch them.
void grabbedObjectMeleeAttackSystem::setStrafeModeState(bool state, int strafeID) {
    if (!mainPlayerController) return;
    if (currentGrabbedWeaponInfo) {
        // Here false is held as false, whereas strafe(false) lets go of the hold.
        mainPlayerController->holdAt(held::strafeMode, this, state);
        mainPlayerController->holdAt(held::strafeID, this, strafeID);
    } else {
        mainPlayerController->activateOrDeactivateStrafeMode(state);
        mainPlayerController->setCurrentStrafeIDValue(strafeID);
    }
}
void grabbedObjectMeleeAttackSystem::setCurrentCrouchIDValue(int crouchID) {
    if (!mainPlayerController) return;
    // The same split as in setStrafeModeState: a hold while a profile is current, the body's own
    // value otherwise.
    currentGrabbedWeaponInfo ? mainPlayerController->holdAt(held::crouchID, this, crouchID) : mainPlayerController->setCurrentCrouchIDValue(crouchID);
}
bool grabbedObjectMeleeAttackSystem::isStrafeModeActive() const { return mainPlayerController && mainPlayerController->isStrafeModeActive(); }
int grabbedObjectMeleeAttackSystem::getCurrentStrafeID() const { return mainPlayerController ? mainPlayerController->getCurrentStrafeIDValue() : 0; }
int grabbedObjectMeleeAttackSystem::getCurrentCrouchID() const { return mainPlayerController ? mainPlayerController->getCurrentCrouchIDValue() : 0; }

// In the hand, and put away

ref<transform> grabbedObjectMeleeAttackSystem::getCustomGrabbedWeaponReferencePosition() const {
    // Null means that the kind has no pose of its own, and placeWeaponAt then leaves the weapon as
    // it lies.
    return currentGrabbedWeaponInfo && currentGrabbedWeaponInfo->useCustomGrabbedWeaponReferencePosition ? currentGrabbedWeaponInfo->customGrabbedWeaponReferencePosition : nullptr;
}
ref<transform> grabbedObjectMeleeAttackSystem::getCustomReferencePositionToKeepObject() const {
    return currentGrabbedWeaponInfo && currentGrabbedWeaponInfo->useCustomReferencePositionToKeepObject ? currentGrabbedWeaponInfo->customReferencePositionToKeepObject : nullptr;
}
// Copies the local values as they are, so they count from whatever the weapon hangs on, not from
// the parent of the pose.
void grabbedObjectMeleeAttackSystem::placeWeaponAt(const ref<transform>& pose) {
    if (pose && currentGrabbedObjectTransform) currentGrabbedObjectTransform->setLocalPose(pose->localPosition(), pose->localRotation());
}
void grabbedObjectMeleeAttackSystem::checkGrabbedMeleeWeaponLocalPositionRotationValues() { placeWeaponAt(getCustomGrabbedWeaponReferencePosition()); }
void grabbedObjectMeleeAttackSystem::checkKeepMeleeWeaponLocalPositionRotationValues() { placeWeaponAt(getCustomReferencePositionToKeepObject()); }
std::string grabbedObjectMeleeAttackSystem::getCurrentMeleeWeaponTypeName() const { return currentGrabbedWeaponInfo ? currentGrabbedWeaponInfo->Name : std::string(); }
// The name comes from the weapon but still needs a current profile; without one the answer is
// empty even with a weapon in hand. getCurrentMeleeWeaponTypeName gives the name of the profile
// instead.
std::string grabbedObjectMeleeAttackSystem::getCurrentMeleeWeaponName() const {
    return currentGrabbedWeaponInfo && currentGrabPhysicalObjectMeleeAttackSystem ? currentGrabPhysicalObjectMeleeAttackSystem->weaponName : std::string();
}
bool grabbedObjectMeleeAttackSystem::isSecondaryAbilityActiveOnCurrentWeapon() const {
    return currentGrabbedWeaponInfo && currentGrabPhysicalObjectMeleeAttackSystem && currentGrabPhysicalObjectMeleeAttackSystem->isSecondaryAbilityActive();
}
// Unlike the two questions above, this needs just the weapon, not a profile. False also stands for
// no weapon.
bool grabbedObjectMeleeAttackSystem::setDamageTypeAndReactionInfo(const std::string& newBuffObjectName) {
    return currentGrabPhysicalObjectMeleeAttackSystem && currentGrabPhysicalObjectMeleeAttackSystem->setDamageTypeAndReactionInfo(newBuffObjectName);
}
void grabbedObjectMeleeAttackSystem::checkEventWhenKeepingOrDrawingMeleeWeapon(bool state) {
    if (currentGrabPhysicalObjectMeleeAttackSystem) currentGrabPhysicalObjectMeleeAttackSystem->checkEventWhenKeepingOrDrawingMeleeWeapon(state);
}

// Drawn and sheathed by who keeps them

void grabbedObjectMeleeAttackSystem::drawOrKeepMeleeWeapon() {
    if (mainMeleeWeaponsGrabbedManager && mainMeleeWeaponsGrabbedManager->meleeWeaponsGrabbedManagerActive) mainMeleeWeaponsGrabbedManager->inputDrawOrKeepMeleeWeapon();
}
void grabbedObjectMeleeAttackSystem::drawOrKeepMeleeWeaponWithoutCheckingInputActive() {
    if (mainMeleeWeaponsGrabbedManager && mainMeleeWeaponsGrabbedManager->meleeWeaponsGrabbedManagerActive) mainMeleeWeaponsGrabbedManager->drawOrKeepMeleeWeaponWithoutCheckingInputActive();
}
// Putting away doesn't ask whether the manager is active, as drawing does above.
void grabbedObjectMeleeAttackSystem::checkToKeepWeapon() { if (mainMeleeWeaponsGrabbedManager) mainMeleeWeaponsGrabbedManager->checkToKeepWeapon(); }
void grabbedObjectMeleeAttackSystem::checkToKeepWeaponWithoutCheckingInputActive() {
    if (mainMeleeWeaponsGrabbedManager) mainMeleeWeaponsGrabbedManager->checkToKeepWeaponWithoutCheckingInputActive();
}

// Aimed cuts

void grabbedObjectMeleeAttackSystem::inputEnableOrDisableCuttingMode() {
    if ((now != states::ready && now != states::cutting) || playerIsBusy()) return;
    if (!currentGrabPhysicalObjectMeleeAttackSystem || !currentGrabPhysicalObjectMeleeAttackSystem->canActivateCuttingMode) return;
    enableOrDisableCuttingMode(!cuttingModeActive);
}
void grabbedObjectMeleeAttackSystem::enableOrDisableCuttingMode(bool state) {
    if (!state) return endCutting();
    // Cutting begins from ready alone, so it can't break into an attack or a throw.
    if (!cuttingModeEnabled || now != states::ready) return;
    become(states::cutting);
    // The shield changes place for as long as cutting lasts, and endCutting moves it back. The
    // event follows, when state and shield are settled.
    if (shieldActive) setShieldParentState(false);
    eventOnCuttingModeStart();
}
/// Also when it is no longer allowed.
void grabbedObjectMeleeAttackSystem::endCutting() {
    // Without this check a call from another state would force the fighter back to ready and cut
    // short whatever he is doing.
    if (!cuttingModeActive) return;
    become(states::ready);
    if (shieldActive) setShieldParentState(true);
    eventOnCuttingModeEnd();
}

// Events

void grabbedObjectMeleeAttackSystem::checkEventOnGrabDropObject(bool state) {
    // The quick access slots have their own switch, so they are hidden or shown even if the grab
    // and drop events are off.
    checKEventsHideShowInventoryQuickAccessSlots(state);
    if (useEventsOnGrabDropObject) state ? eventOnGrabObject() : eventOnDropObject();
}
void grabbedObjectMeleeAttackSystem::checKEventsHideShowInventoryQuickAccessSlots(bool state) {
    if (hideInventoryQuickAccessSlotsWhenCarryingMeleeWeapon) state ? eventOnHideInventoryQuickAccessSlots() : eventOnShowInventoryQuickAccessSlots();
}
// Calls the grab events again for a weapon already carried; with empty hands nothing happens.
void grabbedObjectMeleeAttackSystem::checkEventsIfObjectGrabbed() { if (carryingObject) checkEventOnGrabDropObject(true); }
void grabbedObjectMeleeAttackSystem::setRemoteEventOnCurrentMeleeWeapon(const std::string& remoteEventName) {
    if (carryingObject && currentGrabbedObjectTransform) setRemoteEventsOnCurrentMeleeWeapon({remoteEventName}, &currentGrabbedObjectTransform->object());
}
void grabbedObjectMeleeAttackSystem::setRemoteEventsOnCurrentMeleeWeapon(const std::vector<std::string>& remoteEventNameList, ref<sceneObject> weaponObject) {
    const auto events = on<remoteEventSystem>(weaponObject);
    // A weapon without a remoteEventSystem is passed over quietly, before anything is traced.
    if (!events) return;
    trace("remote event on weapon activated");
    remoteEventSystem::callAll(events, remoteEventNameList);
}
