// What an action takes that nobody can hold: posture, view, camera, what is in the hands. `savedState` keeps it from before the first
// walk or turn until the character is free, also while one action cuts another.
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
void playerActionSystem::saveCrouchAndAI() {
    // Only the phase set by endStep marks a later step. A start from another phase, such as one
    // that cuts an action short, counts as a first one.
    savedState.isLaterStep = currentState == phase::stepEnded;
    // pausePlayerActivated stays true from the first step until restoreCharacterState, so
    // isCrouching is asked just once per run, before playAnimation can make the player stand up.
    if (!std::exchange(pausePlayerActivated, true)) savedState.playerCrouchingPreviously = mainPlayerController->isCrouching();
    // Once a step has asked for the old posture, later steps can't withdraw it. For the flags
    // false, true, false the result is true.
    savedState.restoresCrouch |= currentActionInfo->setPreviousCrouchStateOnActionEnd;
    // a walk wakes whoever slept
    const bool isAIActive = navmeshUsedOnAction ? navmeshPreviouslyActive : mainAINavmesh && !mainAINavmesh->navMeshPaused;
    // Set only if the step pauses the AI and the AI was active, so one that already slept before
    // the action isn't noted as paused by it.
    savedState.hasPausedAI |= currentActionInfo->pauseAIOnActionStart && isAIActive;
}

// Brings the character into the state the current step wants. The first person view goes first,
// then weapons, then keys, then the camera state, which would otherwise be taken while an aim
// still has the camera.
void playerActionSystem::prepareCharacter() {
    const actionInfo& step = *currentActionInfo;
    lastTimePlayerOnGround.setToNow();
    leaveFirstPersonView();
    if (step.pauseStrafeState) mainPlayerController->hold(playerController::held::strafing, this);
    if (step.disableHUDOnAction && pauseManager) pauseManager->hold(menuPause::held::HUD, this);
    suspendWeaponsAndPowers();
    checkIfPauseInputListDuringActionActive(true);
    applyCameraState();  // after the end of an aim, which has one of its own
    mainPlayerController->setAllowDownVelocityDuringActionState(step.allowDownVelocityDuringAction);
    // The rest concerns invincibility alone and is skipped without it, so settings meant for every
    // step belong above this return.
    if (!step.setInvincibilityStateActive || !mainHealth) return;
    mainHealth->setInvincibleStateDurationWithoutDisableDamageOverTime(step.invincibilityStateDuration);
    if (step.checkEventsOnTemporalInvincibilityActive) mainHealth->setCheckEventsOnTemporalInvincibilityActiveState(true);
}

// The counterpart of saveCrouchAndAI and prepareCharacter. lastStep decides how the character is
// left, and alive whether weapons, powers and posture come back at all.
void playerActionSystem::restoreCharacterState(const actionInfo& lastStep, bool alive) {
    pausePlayerActivated = false;
    restoreCamera(lastStep);
    if (pauseManager) pauseManager->letGo(menuPause::held::HUD, this);
    // The action's own blocks go first; updateCurrentInputList then reads the groups without them.
    checkIfPauseInputListDuringActionActive(false);
    updateCurrentInputList();
    // The mark may come from an earlier step than lastStep, which is why the state is undone by
    // the mark and not by the step's own setting.
    if (std::exchange(savedState.dropGrabbedObjectsOnActionActivatedPreviously, false)) {
        MVX_Utils::disableKeepGrabbedObjectStateAfterAction(&mainPlayerController->object());
        if (!lastStep.dropGrabbedObjectsOnAction)
            logInformation("carrying weapon previously and it was set as kept, setting the state back to regular value", this);
    }
    if (savedState.colliderStaysOff) mainPlayerController->setMainColliderState(false);
    // Weapons aren't drawn here, only asked for: restoreWeaponsAndPowers does it later, if no new
    // action needs the hands. The line stands before the branch so that a dead character loses
    // this wish too.
    suspendedWeapons.drawsWeapons |= lastStep.drawWeaponsAfterAction;
    if (!alive) forgetSuspendedWeapons();
    else if (lastStep.crouchOnActionEnd || (savedState.restoresCrouch && savedState.playerCrouchingPreviously))
        mainPlayerController->setCrouchState(true);
    // Last, since the lines above read the crouch, collider and camera values from it.
    // suspendedWeapons is kept apart and outlives this reset.
    savedState = {};
}

// The camera
/// On a fixed view, too: an action that leads out of it must not go on in first person.
void playerActionSystem::leaveFirstPersonView() {
    if (mainPlayerCamera && mainPlayerCamera->leaveFirstPerson()) savedState.firstPersonViewPreviouslyActive = true;
}

// Called once per step, but the way back is stored just once, so a chain of steps with different
// camera states still returns to the one from before the chain.
void playerActionSystem::applyCameraState() {
    if (!mainPlayerCamera) return;
    playerCamera& view = *mainPlayerCamera;
    const actionInfo& step = *currentActionInfo;
    // A step without a state name changes nothing, and the state of the step before it stays on.
    if (!step.useNewCameraStateOnActionStart || step.newCameraStateNameOnActionStart.empty()) return;
    if (savedState.previousCameraStateName.empty()) {
        // Decides for the run between holding a state and plainly setting one. If neither way back
        // is configured the name stays empty, and the next step with a camera state decides anew.
        savedState.holdsCameraState = step.setPreviousCameraStateOnActionEnd;
        if (savedState.holdsCameraState) savedState.previousCameraStateName = view.getCurrentStateName();
        else if (step.useNewCameraStateOnActionEnd) savedState.previousCameraStateName = step.newCameraStateNameOnActionEnd;
    }
    if (savedState.holdsCameraState) view.hold(step.newCameraStateNameOnActionStart, this);
    else view.setCameraState(step.newCameraStateNameOnActionStart);
    // The name that is in force after the change, against which restoreCamera checks whether the
    // view has been changed by others since.
    savedState.actionCameraStateName = view.getCurrentStateName();
}

// Works in layers: first the way back, then the end state of the last step if it names one, then
// first person. Each later one takes precedence over those before it.
void playerActionSystem::restoreCamera(const actionInfo& lastStep) {
    if (!mainPlayerCamera) return;
    playerCamera& view = *mainPlayerCamera;
    if (savedState.holdsCameraState) view.letGo(this);
    else if (!savedState.previousCameraStateName.empty() && view.getCurrentStateName() == savedState.actionCameraStateName)
        view.setCameraState(savedState.previousCameraStateName);
    if (lastStep.useNewCameraStateOnActionEnd && !lastStep.newCameraStateNameOnActionEnd.empty())
        view.setCameraState(lastStep.newCameraStateNameOnActionEnd);
    if (savedState.firstPersonViewPreviouslyActive) view.returnToFirstPerson();
}

// The hands
void playerActionSystem::dropOrKeepGrabbedObject() {
    const actionInfo& step = *currentActionInfo;
    const ref<sceneObject> character = &mainPlayerController->object();
    // Collected over the steps and acted on in restoreWeaponsAndPowers, so one step asking for the
    // melee weapon is enough.
    suspendedWeapons.drawsMeleeWeapon |= step.drawMeleeWeaponGrabbedOnActionEnd;
    if (step.keepMeleeWeaponGrabbed) MVX_Utils::keepMeleeWeaponGrabbed(character);
    if (!step.dropGrabbedObjectsOnAction) return;
    // The careful variant gets the step's IK setting along with it; the plain one is called
    // without conditions.
    if (step.dropOnlyIfNotGrabbedPhysically) MVX_Utils::dropObjectIfNotGrabbedPhysically(character, step.dropIfGrabbedPhysicallyWithIK);
    else MVX_Utils::dropObject(character);
    if (!step.keepGrabbedObjectOnActionIfNotDropped) return;
    MVX_Utils::checkIfKeepGrabbedObjectDuringAction(character, true, true);
    // Tells restoreCharacterState to switch the keep state off again. Without it, the state would
    // last beyond the action.
    savedState.dropGrabbedObjectsOnActionActivatedPreviously = true;
}

void playerActionSystem::suspendWeaponsAndPowers() {
    const actionInfo& step = *currentActionInfo;
    // Powers are noted only while one is being aimed, so restoreWeaponsAndPowers turns their IK
    // back on only where it was turned off here.
    if (mainOtherPowers && mainOtherPowers->isAimingPower()) {
        mainOtherPowers->enableOrDisableIKOnPowersDuringAction(false);
        suspendedWeapons.usingPowersPreviosly = true;
    }
    // Changing a weapon counts as using one, so an action that starts in the middle of a change
    // still notes that the character was armed.
    if (!mainPlayerWeaponsManager || !(mainPlayerWeaponsManager->isUsingWeapons() || mainPlayerWeaponsManager->changingWeapon)) return;
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    suspendedWeapons.carryingWeaponsPreviously = true;
    suspendedWeapons.drawsWeapons |= step.drawWeaponsAfterAction;
    if (step.stopShootOnFireWeapons && weapons.isCharacterShooting()) weapons.resetWeaponFiringAndAimingIfPlayerDisabled();
    if (step.stopAimOnFireWeapons && weapons.isAimingWeapons()) weapons.inputStartOrStopAimWeapon(false);
    // Keeping wins over disabling the IK when a step has both set. weaponIKDisabled goes back to
    // false, so the end of the action doesn't switch the IK on for weapons that were put away.
    if (step.keepWeaponsDuringAction) {
        logDebug("check to keep weapons");
        weapons.checkIfKeepSingleOrDualWeapon();
        weapons.resetWeaponHandIKWeight();
        suspendedWeapons.weaponIKDisabled = false;
    } else if (step.disableIKWeaponsDuringAction) {
        weapons.enableOrDisableIKOnWeaponsDuringAction(false);
        suspendedWeapons.weaponIKDisabled = true;
    }
}

/// In the first physics step without an action: one that follows at once needs the hands, too.
void playerActionSystem::restoreWeaponsAndPowers() {
    // Emptied before the calls below, so a second call finds nothing to do and no weapon is drawn
    // twice.
    const auto suspended = std::exchange(suspendedWeapons, {});
    if (suspended.drawsMeleeWeapon) MVX_Utils::drawMeleeWeaponGrabbed(&mainPlayerController->object());
    if (suspended.carryingWeaponsPreviously && suspended.drawsWeapons) mainPlayerWeaponsManager->checkIfDrawSingleOrDualWeapon();
    // The manager isn't tested here, because this mark is set only after suspendWeaponsAndPowers
    // has found one.
    if (suspended.weaponIKDisabled) mainPlayerWeaponsManager->enableOrDisableIKOnWeaponsDuringAction(true);
    if (suspended.usingPowersPreviosly) mainOtherPowers->enableOrDisableIKOnPowersDuringAction(true);
}

// Used instead of restoreWeaponsAndPowers when the character isn't alive. It empties the same
// marks, so a later restore has nothing left to draw.
void playerActionSystem::forgetSuspendedWeapons() {
    const auto suspended = std::exchange(suspendedWeapons, {});
    if (suspended.carryingWeaponsPreviously) mainPlayerWeaponsManager->setActionActiveState(false);
    if (suspended.usingPowersPreviosly) mainOtherPowers->setActionActiveState(false);
}

// The keys
void playerActionSystem::checkIfPauseInputListDuringActionActive(bool state) {
    // Runs for true and false alike. Moving the list out leaves pausedInput empty, so the copies
    // added below are those of the current step alone.
    checkInputListToPauseDuringAction(std::exchange(savedState.pausedInput, {}), false);  // also those of an action that this one cuts
    if (!state) return;
    const actionInfo& step = *currentActionInfo;
    // The step's own ignore flag beats both the general setting and the step's wish to pause: with
    // ignore set, nothing is blocked even if the other two are true.
    if (step.ignorePauseInputListDuringAction || !(pauseInputListDuringActionActiveAlways || step.pauseInputListDuringActionActive)) return;
    // Copies: others may play the same action.
    for (const auto& input :
            step.pauseCustomInputListDuringActionActive ? step.customInputToPauseOnActionInfoList : inputToPauseOnActionIfoList)
        savedState.pausedInput.push_back(std::make_shared<inputToPauseOnActionIfo>(*input));
    checkInputListToPauseDuringAction(savedState.pausedInput, true);
}

void playerActionSystem::checkInputListToPauseDuringAction(const std::vector<shared<inputToPauseOnActionIfo>>& inputList, bool state) {
    if (!mainPlayerInputManager) return;
    for (const auto& input : inputList) {
        // Each entry remembers whether its own block took hold. For two groups with results true
        // and false, only the first is unblocked later, and the second stays as it was.
        if (state) input->previousActiveState = mainPlayerInputManager->blockGroupIfOn(input->inputName, this);
        else if (input->previousActiveState) mainPlayerInputManager->unblockGroup(input->inputName, this);
    }
}

// Writes to the shared entries, not to the copies in savedState, so blocks already noted for
// release are unaffected.
void playerActionSystem::updateCurrentInputList() {
    if (!mainPlayerInputManager) return;
    for (const auto& input : inputToPauseOnActionIfoList)
        input->previousActiveState = mainPlayerInputManager->getPlayerInputMultiAxesState(input->inputName);
}
