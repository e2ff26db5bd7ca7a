// What all parts of the powers share: mode, frame and cancelling.
#include "abilities/powers/otherPowers.h"
#include "abilities/powers/powersListManager.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/IKSystem.h"
#include "character/ik/headTrack.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabObjects.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/map/playerScreenObjectivesSystem.h"

void otherPowers::created() {
    const auto& powers = shootsettings.powersList;
    if (powers.empty()) return;  // most have none
    // Data may name a place outside the list: with four powers, 7 becomes 3 and -1 becomes 0, so
    // the next line can index with it.
    choosedPower = clamp(choosedPower, 0, static_cast<int>(powers.size()) - 1);
    currentPower = powers[choosedPower];
    currentPowerName = currentPower->Name;
}

void otherPowers::start() {
    // The parts come first, because the lines below ask the controller whether the character can
    // move and which view is on.
    assignParts();
    initializeEnergy();
    canMove = canMoveNow();
    firstPersonActive = playerControllerManager && playerControllerManager->isPlayerOnFirstPerson();
    updateAmountPowersEnabled();
    setAimModeSide(true);
    // In first person `setAimModeSide` leaves the zone alone, so it is placed here for that view.
    placeShootZone();
    // Energy and aim side are set for every body; choosing a power and showing the panel are for a
    // player who has powers.
    if (!currentPower || isControlledByAI()) return;
    setFirstPowerAvailable();
    setSelectedPowerIconState(false);
    enableOrDisablePowersInfoPanel(powersModeActive);
}

void otherPowers::assignParts() {
    assignMissing(object(), playerControllerManager, playerInput, gravityManager, IKSystemManager, upperBodyRotationManager,
            headTrackManager, grabObjectsManager, weaponsManager, playerScreenObjectivesManager, powersManager);
    // Needs the controller found above, as the camera's transform further down needs the camera
    // manager found here. What data has already set is kept.
    if (const auto& body = playerControllerManager) {
        if (!playerCameraManager) playerCameraManager = body->playerCameraManager;
        if (!headBobManager) headBobManager = body->headBobManager;
        if (!playerCollider) playerCollider = body->getMainCollider();
    }
    if (!playerCameraManager) return;
    if (!mainCameraTransform) mainCameraTransform = playerCameraManager->getCameraTransform();
    if (!mainCamera) mainCamera = playerCameraManager->getMainCamera();
}

bool otherPowers::canMoveNow() const { return !playerIsDead && playerControllerManager && playerControllerManager->canPlayerMove(); }

bool otherPowers::isControlledByAI() const {
    return usedByAI || (playerControllerManager && playerControllerManager->isCharacterUsedByAI());
}

bool otherPowers::usesTouchControls() const { return playerInput && playerInput->isUsingTouchControls(); }

void otherPowers::reportNothingDone(const std::string& reason) {
    // A dropped repeat doesn't renew the time: reported at 0, dropped at 1.5, reported again at
    // 2.1. One reason is remembered, so A, B, A within a second all get through.
    if (reason == lastReportedReason && !lastTimeReported.hasElapsed(2)) return;
    lastReportedReason = reason;
    lastTimeReported.setToNow();
    eventOnNothingDone(reason);
}

bool otherPowers::playerIsBusy() const { return playerControllerManager && playerControllerManager->playerIsBusy(); }

void otherPowers::setPowersModeState(bool state) {
    powersModeActive = state;
    // `startInitialized` is set by the first frame, so switching the mode off before it gives
    // nothing back.
    if (!state && startInitialized) {
        releasePressedPower();
        letGo();
    }
    updateFirstPersonAim();
    checkEventsOnStateChange(state);
    enableOrDisablePowersInfoPanel(state);
}

void otherPowers::checkEventsOnStateChange(bool state) {
    if (useEventsOnStateChange) (state ? evenOnStateEnabled : eventOnStateDisabled)();
}

void otherPowers::enableOrDisablePowersInfoPanel(bool state) { setActiveIfPresent(powersInfoPanel, state); }

void otherPowers::setRunEnabledState(bool state) {
    if (playerControllerManager) playerControllerManager->setSprintEnabledState(state);
}

void otherPowers::letGo() {
    ++cancelCount;
    releasePressedPower();
    setTriggerState(triggerState::ready);
    muzzleFlashRoutine.stop();
    deactivateAimMode();
}

void otherPowers::switchedOff() {
    if (!world().isClearing()) letGo();
}

void otherPowers::death(bool state) {
    playerIsDead = state;
    // Coming back to life clears the flag and does nothing else.
    if (!state) return;
    letGo();
    // Tested after `letGo`, because lowering the arm ends with `crouchAfterAim`.
    if (playerControllerManager && playerControllerManager->isCrouching()) playerControllerManager->crouch();
    leaveWall();
    stopRun();
}

void otherPowers::frame() {
    startInitialized = true;
    // These values are refreshed before the steps that read them: `updateFirstPersonAim` needs the
    // view and `canMove`, and selection and firing are skipped for a busy character.
    canMove = canMoveNow();
    regenerateEnergy();
    firstPersonActive = playerControllerManager && playerControllerManager->isPlayerOnFirstPerson();
    playerCurrentlyBusy = playerIsBusy();
    updateFirstPersonAim();
    if (playerCurrentlyBusy) touching = fingerPressingTouchPanel = false;  // a finger on the panel now steers the wheel: it's no swipe
    else if (currentPower) updateSelectionAndFiring();
    if (wallWalk && !playerCurrentlyBusy) updateWallWalk();
    endIdleRun();
    fadeTrails();
    // Comes last, so that a trigger still held this frame has renewed the firing time before the
    // deadline is checked.
    expireFreeFire();
}

void otherPowers::updateSelectionAndFiring() {
    if (!isControlledByAI()) {
        const bool byFingers = usesTouchControls();
        if (powersModeActive && !byFingers) handleNumberKeys();
        if (powersModeActive && isAimingPower()) checkAutoShootOnTag();
        // The timer runs down while `selection` is set, and the icon goes once it falls below 0.
        if (selection && (powerSelectionTimer -= frameTime()) < 0) setSelectedPowerIconState(false);
        if (byFingers) handleSwipe();
        else if (powersManager && powersManager->editingPowers) return;
    }
    if (pressedPower || trigger == triggerState::marking) setLastTimeFired();  // or the aim would be lowered
    if (powersModeActive) updateBurst();
    if (trigger == triggerState::marking) updateMarks();
}
