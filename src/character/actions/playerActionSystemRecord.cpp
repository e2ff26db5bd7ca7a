// What an act takes that nobody can hold: posture, view, camera, what is in the hands. One record keeps it from before the first
// walk or turn until the character is free, also while one act cuts another.
#include "abilities/powers/otherPowers.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "damage/health.h"
#include "input/playerInputManager.h"
#include "npc/movement/AINavMesh.h"
#include "ui/menuPause.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Before each step.
void playerActionSystem::takeRecord() {
    // A step counts as a later one when the step before it left the phase at staying, so this has
    // to be read before the phase changes again.
    record.isLaterStep = currentState == phase::staying;
    // The exchange lets just the first step of a run store the posture. Later steps find the flag
    // already set, and a crouch that the action itself changed can't overwrite the original.
    // giveRecordBack clears the flag for the next run.
    if (!std::exchange(pausePlayerActivated, true)) record.playerCrouchingPreviously = mainPlayerController->isCrouching();
    // The wish adds up over the steps: one that asks for the old posture is enough, even if the
    // last one doesn't.
    record.crouchesAgain |= currentActionInfo->setPreviousCrouchStateOnActionEnd;
    const bool isAwake = navmeshUsedOnAction ? navmeshPreviouslyActive : mainAINavmesh && !mainAINavmesh->navMeshPaused;    // a walk wakes whoever slept
    // An AI that was already paused before the act isn't marked, so the record tells a pause made
    // by the act from an older one.
    record.AIPaused |= currentActionInfo->pauseAIOnActionStart && isAwake;
}
// Applies the settings of the current step. Holds are taken in the name of this object, so that
// giveRecordBack can release its own HUD hold by the same key.
void playerActionSystem::takeForAct() {
    const actionInfo& step = *currentActionInfo;
    lastTimePlayerOnGround.set();
    takeView();
    if (step.pauseStrafeState) mainPlayerController->hold(playerController::held::strafing, this);
    if (step.disableHUDOnAction && pauseManager) pauseManager->hold(menuPause::held::HUD, this);
    takeWeaponsAndPowers();
    checkIfPauseInputListDuringActionActive(true);
    takeCameraState();                         // after the end of an aim, which has one of its own
    mainPlayerController->setAllowDownVelocityDuringActionState(step.allowDownVelocityDuringAction);
    // Leaves early when the step gives no invincibility, so anything that is to happen for other
    // steps as well has to stand above this line.
    if (!step.setInvincibilityStateActive || !mainHealth) return;
    mainHealth->setInvincibleStateDurationWithoutDisableDamageOverTime(step.invincibilityStateDuration);
    if (step.checkEventsOnTemporalInvincibilityActive) mainHealth->setCheckEventsOnTemporalInvincibilityActiveState(true);
}
// Undoes the run with the settings of the step passed in. The camera, the keys and the posture
// still read the record, which is why it is emptied at the very end.
void playerActionSystem::giveRecordBack(const actionInfo& step, bool alive) {
    pausePlayerActivated = false;
    giveCameraBack(step);
    if (pauseManager) pauseManager->letGo(menuPause::held::HUD, this);
    checkIfPauseInputListDuringActionActive(false);
    updateCurrentInputList();
    // The exchange clears the mark while testing it, so the kept-object state is switched back
    // once for the run, whichever step had set it.
    if (std::exchange(record.dropGrabbedObjectsOnActionActivatedPreviously, false)) {
        MVX_Utils::disableKeepGrabbedObjectStateAfterAction(&mainPlayerController->object());
        if (!step.dropGrabbedObjectsOnAction) logInformation("carrying weapon previously and it was set as kept, setting the state back to regular value", this);
    }
    if (record.colliderStaysOff) mainPlayerController->setMainColliderState(false);
    // Added before the branch below, because forgetWeaponsAndPowers empties the hands and the wish
    // must not outlive a dead character.
    hands.drawsWeapons |= step.drawWeaponsAfterAction;
    if (!alive) forgetWeaponsAndPowers();
    else if (step.crouchOnActionEnd || (record.crouchesAgain && record.playerCrouchingPreviously)) mainPlayerController->setCrouchState(true);
    record = {};
}

// The camera
/// On a fixed view every act has it: one that leads out of there would end in first person, where the body rests.
void playerActionSystem::takeView() { if (mainPlayerCamera && mainPlayerCamera->leaveFirstPerson()) record.firstPersonViewPreviouslyActive = true; }
void playerActionSystem::takeCameraState() {
    if (!mainPlayerCamera) return;
    playerCamera& view = *mainPlayerCamera;
    const actionInfo& step = *currentActionInfo;
    if (!step.useNewCameraStateOnActionStart || step.newCameraStateNameOnActionStart.empty()) return;
    // An empty name means that no earlier step of this run has stored a way back. A later step
    // with its own camera state then leaves the first stored name alone.
    if (record.previousCameraStateName.empty()) {
        // There are two ways back: a hold that is simply released, or a plain change that needs
        // the name of a state to return to.
        record.holdsCameraState = step.setPreviousCameraStateOnActionEnd;
        if (record.holdsCameraState) record.previousCameraStateName = view.getCurrentStateName();
        else if (step.useNewCameraStateOnActionEnd) record.previousCameraStateName = step.newCameraStateNameOnActionEnd;
    }
    if (record.holdsCameraState) view.hold(step.newCameraStateNameOnActionStart, this);
    else view.setCameraState(step.newCameraStateNameOnActionStart);
    // Read back from the camera instead of copied from the step, so that giveCameraBack compares
    // with the state that really came into force.
    record.cameraStateName = view.getCurrentStateName();
}
void playerActionSystem::giveCameraBack(const actionInfo& step) {
    if (!mainPlayerCamera) return;
    playerCamera& view = *mainPlayerCamera;
    // A hold is released whatever the camera shows now. A plain change is reverted only while the
    // act's own state is still showing, so a state set by someone else in the meantime stays.
    if (record.holdsCameraState) view.letGo(this);
    else if (!record.previousCameraStateName.empty() && view.getCurrentStateName() == record.cameraStateName) view.setCameraState(record.previousCameraStateName);
    // Comes after the way back, so an explicit end state of the step wins over the earlier one.
    if (step.useNewCameraStateOnActionEnd && !step.newCameraStateNameOnActionEnd.empty()) view.setCameraState(step.newCameraStateNameOnActionEnd);
    if (record.firstPersonViewPreviouslyActive) view.returnToFirstPerson();
}

// The hands
void playerActionSystem::takeGrabbedObject() {
    const actionInfo& step = *currentActionInfo;
    const ref<sceneObject> character = &mainPlayerController->object();
    // Kept with the hands, not in the record, because it has to survive the reset in
    // giveRecordBack until giveWeaponsAndPowersBack runs.
    hands.drawsBlade |= step.drawMeleeWeaponGrabbedOnActionEnd;
    if (step.keepMeleeWeaponGrabbed) MVX_Utils::keepMeleeWeaponGrabbed(character);
    if (!step.dropGrabbedObjectsOnAction) return;
    if (step.dropOnlyIfNotGrabbedPhysically) MVX_Utils::dropObjectIfNotGrabbedPhysically(character, step.dropIfGrabbedPhysicallyWithIK);
    else MVX_Utils::dropObject(character);
    // Reached only by steps that asked for a drop; the keep option deals with an object that
    // remained in the hands after it.
    if (!step.keepGrabbedObjectOnActionIfNotDropped) return;
    MVX_Utils::checkIfKeepGrabbedObjectDuringAction(character, true, true);
    record.dropGrabbedObjectsOnActionActivatedPreviously = true;
}
void playerActionSystem::takeWeaponsAndPowers() {
    const actionInfo& step = *currentActionInfo;
    if (mainOtherPowers && mainOtherPowers->isAimingPower()) {
        mainOtherPowers->enableOrDisableIKOnPowersDuringAction(false);
        hands.usingPowersPreviosly = true;
    }
    // Past this guard the manager exists and weapons are in use or being changed. The marks set
    // below therefore let the methods that give back use the manager without testing it again.
    if (!mainPlayerWeaponsManager || !(mainPlayerWeaponsManager->isUsingWeapons() || mainPlayerWeaponsManager->changingWeapon)) return;
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    hands.carryingWeaponsPreviously = true;
    hands.drawsWeapons |= step.drawWeaponsAfterAction;
    // Firing is stopped before aiming, each only if it is going on, so an idle weapon isn't
    // toggled by mistake.
    if (step.stopShootOnFireWeapons && weapons.isCharacterShooting()) weapons.resetWeaponFiringAndAimingIfPlayerDisabled();
    if (step.stopAimOnFireWeapons && weapons.isAimingWeapons()) weapons.inputStartOrStopAimWeapon(false);
    if (step.keepWeaponsDuringAction) {
        trace("check to keep weapons");
        weapons.checkIfKeepSingleOrDualWeapon();
        weapons.resetWeaponHandIKWeight();
        // Kept weapons have nothing to get back, so a release noted by an earlier step is
        // cancelled. A step with neither option leaves that note as it is.
        hands.weaponsReleased = false;
    } else if (step.disableIKWeaponsDuringAction) {
        weapons.enableOrDisableIKOnWeaponsDuringAction(false);
        hands.weaponsReleased = true;
    }
}
/// In the first step without an act: one that follows at once needs the hands, too.
void playerActionSystem::giveWeaponsAndPowersBack() {
    // The marks are moved out first, so each is used once and whatever these calls set off starts
    // with an empty set.
    const auto before = std::exchange(hands, {});
    if (before.drawsBlade) MVX_Utils::drawMeleeWeaponGrabbed(&mainPlayerController->object());
    // Both are needed: a step may ask for weapons to be drawn although the character carried none.
    if (before.carryingWeaponsPreviously && before.drawsWeapons) mainPlayerWeaponsManager->checkIfDrawSingleOrDualWeapon();
    if (before.weaponsReleased) mainPlayerWeaponsManager->enableOrDisableIKOnWeaponsDuringAction(true);
    if (before.usingPowersPreviosly) mainOtherPowers->enableOrDisableIKOnPowersDuringAction(true);
}
// For a character that died: the action state of weapons and powers is switched off, but nothing
// is drawn and no IK comes back.
void playerActionSystem::forgetWeaponsAndPowers() {
    const auto before = std::exchange(hands, {});
    if (before.carryingWeaponsPreviously) mainPlayerWeaponsManager->setActionActiveState(false);
    if (before.usingPowersPreviosly) mainOtherPowers->setActionActiveState(false);
}

// The keys
void playerActionSystem::checkIfPauseInputListDuringActionActive(bool state) {
    // The old list is released before the new one is taken, so a step that pauses other keys, or
    // none, leaves no key of the previous step blocked.
    checkInputListToPauseDuringAction(std::exchange(record.pausedInput, {}), false);  // also those of an act that this one cuts
    if (!state) return;
    const actionInfo& step = *currentActionInfo;
    if (step.ignorePauseInputListDuringAction || !(pauseInputListDuringActionActiveAlways || step.pauseInputListDuringActionActive)) return;
    // Copies: others may play the same act.
    for (const auto& input : step.pauseCustomInputListDuringActionActive ? step.customInputToPauseOnActionInfoList : inputToPauseOnActionIfoList)
        record.pausedInput.push_back(std::make_shared<inputToPauseOnActionIfo>(*input));
    checkInputListToPauseDuringAction(record.pausedInput, true);
}
void playerActionSystem::checkInputListToPauseDuringAction(const std::vector<shared<inputToPauseOnActionIfo>>& inputList, bool state) {
    if (!mainPlayerInputManager) return;
    for (const auto& input : inputList) {
        // The result of the hold is kept per entry, and the release below asks for it. A group for
        // which the hold returned false isn't let go here.
        if (state) input->previousActiveState = mainPlayerInputManager->holdGroupOff(input->inputName, this);
        else if (input->previousActiveState) mainPlayerInputManager->letGroupGo(input->inputName, this);
    }
}
// Refreshes the shared list from the present input state. It runs after the act's own holds are
// released, so they don't show up in the values; the copies in the record are separate objects.
void playerActionSystem::updateCurrentInputList() {
    if (!mainPlayerInputManager) return;
    for (const auto& input : inputToPauseOnActionIfoList) input->previousActiveState = mainPlayerInputManager->getPlayerInputMultiAxesState(input->inputName);
}
