// The arm that aims a power, and all that follows it: camera, body, cursor, arc.
#include "abilities/powers/otherPowers.h"
#include "blocks/screenParts.h"
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/ik/headTrack.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerController.h"
#include "melee/grab/grabObjects.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiRect.h"
#include "weapons/thrown/launchTrayectory.h"

// Aim states

/// Camera and controller are told of changes only: firearms set the same flags.
void otherPowers::setAimState(aimState newState) {
    // The flags below are worked out from the new state: `freeFire` sets `aimingInThirdPerson`,
    // `weaponAimedFromFiringActive` and `aimingPowerFromShooting`, while `manual` sets the first
    // alone. Writing one of them elsewhere would let it drift from `aim`.
    aim = newState;
    const bool isFreeFire = newState == aimState::freeFire, isAfterShot = newState == aimState::afterShot;
    aimingInThirdPerson = newState != aimState::none;
    weaponAimedFromFiringActive = isFreeFire || isAfterShot;
    checkToKeepPowersAfterAimingPowerFromShooting2_5d = newState == aimState::shotIn2_5d;
    // `exchange` stores the new value and yields the old one, so the block runs on a change alone.
    // From `freeFire` to `afterShot` this one reports false and the one below reports true.
    if (std::exchange(aimingPowerFromShooting, isFreeFire) != isFreeFire) {
        usingFreeFireMode = isFreeFire;
        if (playerCameraManager) playerCameraManager->setAimingFromShootingState(isFreeFire);
        if (playerControllerManager) playerControllerManager->setUsingFreeFireModeState(isFreeFire);
    }
    if (std::exchange(checkToKeepPowersAfterAimingPowerFromShooting, isAfterShot) == isAfterShot) return;
    if (playerCameraManager) playerCameraManager->setCheckToKeepAfterAimingFromShootingState(isAfterShot);
    if (playerControllerManager) playerControllerManager->setCheckToKeepWeaponAfterAimingWeaponFromShootingState(isAfterShot);
}

/// Gets up from a crouch first.
bool otherPowers::tryPrepareToAim() {
    // A true `canMoveNow` also proves that the controller exists, which the next lines use without
    // a test.
    if (!currentPower || !settings.aimModeEnabled || !canMoveNow()) return false;
    if (playerControllerManager->isPlayerOnFirstPerson() || playerControllerManager->isSphereModeActive()) return false;
    return playerControllerManager->riseToAim();
}

void otherPowers::raiseArm(aimState newState) {
    // Read before `setAimState` overwrites it. The state in turn has to be set before
    // `activateAimMode`, which goes by `usingFreeFireMode` and `aimingInThirdPerson` for camera
    // and arc.
    const bool startsAiming = aim == aimState::none;
    setAimState(newState);
    activateAimMode();
    // A fresh manual aim may start a run; a shot's aim that turns manual doesn't. If he was
    // running already, `runStartedByAim` isn't set here, so lowering the arm leaves him that run.
    if (!startsAiming || newState != aimState::manual || !runWhenAimingPowerInThirdPerson || running) return;
    playerControllerManager->checkIfCanRun();
    runStartedByAim = running;
}

void otherPowers::useAimMode() {
    // With the input pressed, `afterShot` becomes `manual` without lowering the arm, while
    // `manual` goes down. From `none` the arm may go up either way.
    const bool becomesManual = aimModeInputPressed && aim != aimState::manual;  // it was up for a shot only
    if (aim != aimState::none && !becomesManual) deactivateAimMode();
    else if (tryPrepareToAim()) raiseArm(aimState::manual);
}

void otherPowers::inputSetAimPowerState(bool state) {
    if (state && (!powersModeActive || playerIsBusy())) return;  // a release always counts
    aimModeInputPressed = state;
    // Acts on a mismatch alone, so a repeated press doesn't toggle the arm down. A release during
    // `freeFire` clears the input flag and leaves the arm up.
    if (state ? aim != aimState::manual : aim == aimState::manual) useAimMode();
}

void otherPowers::aimOrKeepPowerInThirdPerson(bool state) {
    if (aimingInThirdPerson != state) setAimState(state ? aimState::manual : aimState::none);
}

void otherPowers::aimOrKeepPower() {
    if (firstPersonActive) aimingInFirstPerson = !aimingInFirstPerson;
    else aimOrKeepPowerInThirdPerson(!aimingInThirdPerson);
}

void otherPowers::setAimOrKeepPowerState(bool firstPersonState, bool thirdPersonState) {
    aimOrKeepPowerInFirstPerson(firstPersonState);
    aimOrKeepPowerInThirdPerson(thirdPersonState);
}

// Up and down

void otherPowers::activateAimMode() {
    if (grabObjectsManager) grabObjectsManager->checkIfDropObjectIfPhysical();
    // This runs again when a shot's aim turns manual. If free fire had left the camera alone, it
    // starts aiming now; `isCameraAiming` keeps it from being told twice.
    if (playerCameraManager && !isCameraAiming && (!usingFreeFireMode || useAimCameraOnFreeFireMode)) {
        isCameraAiming = true;
        playerCameraManager->activateAiming();
    }
    armIsUp = usingPowers = true;
    if (playerControllerManager) playerControllerManager->enableOrDisableAiminig(true);
    enableOrDisablePowerCursor(true);
    if (grabObjectsManager) grabObjectsManager->setAimingState(true);
    setBodyAim(true);
    setAimAssist(true);
    checkParableTrayectory(true);
    if (!usingFreeFireMode && useLowerRotationSpeedAimedThirdPerson && playerCameraManager)
        playerCameraManager->changeRotationSpeedValue(verticalRotationSpeedAimedInThirdPerson, horizontalRotationSpeedAimedInThirdPerson);
}

void otherPowers::deactivateAimMode() {
    // Each may hold without the other: aiming in first person has no arm, and `keepPower` clears
    // the aim flags while the arm is still up.
    if (!isAimingPower() && !armIsUp) return;
    setAimState(aimState::none);
    aimingInFirstPerson = usingPowers = aimModeInputPressed = false;
    enableOrDisablePowerCursor(false);
    checkParableTrayectory(false);
    if (trigger == triggerState::marking) setTriggerState(triggerState::ready);
    // An aim without the arm ends here. Clearing `armIsUp` means that camera, body and controller
    // are given back once for each raise.
    if (!std::exchange(armIsUp, false)) return;

    if (std::exchange(isCameraAiming, false) && playerCameraManager) {
        if (playerCameraManager->isFirstPersonActive()) playerCameraManager->aimingInThirdPerson = false;  // that view has its own state
        else playerCameraManager->deactivateAiming();
    }
    if (playerControllerManager) playerControllerManager->enableOrDisableAiminig(false);
    if (grabObjectsManager) grabObjectsManager->checkIfDropObjectIfNotPhysical(true);
    setBodyAim(false);
    setAimAssist(false);
    if (useLowerRotationSpeedAimedThirdPerson && playerCameraManager) playerCameraManager->setOriginalRotationSpeed();
    // A run that the aim didn't start goes on. The flag is cleared whatever the setting says, so
    // the next aim begins anew.
    if (std::exchange(runStartedByAim, false) && stopRunIfPreviouslyNotRunning) stopRun();
    if (playerControllerManager) playerControllerManager->crouchAfterAim();
}

/// Arm, chest and head.
void otherPowers::setBodyAim(bool state) {
    if (IKSystemManager) {
        if (headLookWhenAiming) IKSystemManager->setHeadLookState(state, headLookSpeed, headLookTarget);
        if (state) IKSystemManager->changeArmState(1);
        else IKSystemManager->changeArmState(0);
    }
    if (!upperBodyRotationManager) return;
    // The rotation point is handed over on the way up, before the upper body is switched on below.
    if (state && usePowerRotationPoint) {
        upperBodyRotationManager->setCurrentWeaponRotationPoint(powerRotationPoint, rotationPointInfo, -1);
        upperBodyRotationManager->setUsingWeaponRotationPointState(true);
    }
    upperBodyRotationManager->enableOrDisableIKUpperBody(state);
}

void otherPowers::setAimAssist(bool state) {
    if (!useAimAssistInThirdPerson || !playerCameraManager) return;
    playerCameraManager->setCurrentLockedCameraCursor(state ? cursorRectTransform : nullptr);
    playerCameraManager->setMaxDistanceToCameraCenter(useMaxDistanceToCameraCenterAimAssist, maxDistanceToCameraCenterAimAssist);
    if (state && !playerCameraManager->isCameraTypeFree() && useAimAssistInLockedCamera)
        playerCameraManager->setLookAtTargetOnLockedCameraState();
    playerCameraManager->setLookAtTargetState(state, {});
    if (state) playerCameraManager->disableStrafeModeActivateFromNoTargetsFoundActive();
}

/// False as an action begins, whose animation moves the arm; true after it.
void otherPowers::enableOrDisableIKOnPowersDuringAction(bool state) {
    actionActive = !state;
    // An action's end brings the arm back where it is still up for aiming; its beginning lowers it
    // in any case.
    if (state && !armIsUp) return;
    if (upperBodyRotationManager) upperBodyRotationManager->enableOrDisableIKUpperBody(state);
    if (IKSystemManager) IKSystemManager->changeArmState(state ? 1 : 0);
}

// Aimed for a shot only

void otherPowers::enterFreeFire() {
    if (!canFirePowersWithoutAiming || firstPersonActive || playerControllerManager->isPlayerNavMeshEnabled()) return;
    const bool isIn2_5d = playerControllerManager->isPlayerMovingOn2_5dWorld();
    // The arm is still up from the last shot, so a change of state is enough. `manual` and
    // `shotIn2_5d` leave at the next line unchanged.
    if (aim == aimState::afterShot) return setAimState(aimState::freeFire);
    if (aim != aimState::none || !tryPrepareToAim()) return;
    // A press that couldn't raise the arm may have left this set; `useAimMode` would then turn the
    // shot's aim into a manual one instead of lowering it.
    aimModeInputPressed = false;
    raiseArm(isIn2_5d ? aimState::shotIn2_5d : aimState::freeFire);
}

void otherPowers::expireFreeFire() {
    // `freeFire` doesn't expire until it has become `afterShot`. With the last shot at 10 and a
    // time of 2, the arm goes down once the clock is past 12, unless a burst is running.
    const bool canExpire = aim == aimState::afterShot || aim == aimState::shotIn2_5d;
    if (canExpire && trigger != triggerState::burst && !firstPersonActive && now() > lastTimeFired + timeToStopAimAfterStopFiring)
        disableFreeFireModeAfterStopFiring();
}

void otherPowers::disableFreeFireModeAfterStopFiring() {
    if (headTrackManager) headTrackManager->setOriginalCameraBodyWeightValue();
    deactivateAimMode();
}

void otherPowers::disableFreeFireModeState() {
    // As a manual aim it no longer falls under `expireFreeFire`.
    if (aim != aimState::none) setAimState(aimState::manual);
}

void otherPowers::resetPowerFiringAndAimingIfPlayerDisabled() {
    if (!powersModeActive) return;
    letGo();
    if (IKSystemManager) IKSystemManager->disableArmsState();
}

// The view

/// In first person a power is always aimed, without the arm.
void otherPowers::updateFirstPersonAim() {
    const bool isAimed = firstPersonActive && powersModeActive && canMove && currentPower;
    // Returning without a change also protects the aim in third person: there both are false, and
    // `usingPowers`, set by the arm, stays.
    if (isAimed == aimingInFirstPerson) return;
    aimingInFirstPerson = usingPowers = isAimed;
    enableOrDisablePowerCursor(isAimed);
    checkParableTrayectory(isAimed);
}

void otherPowers::changeCameraToThirdOrFirstView(bool isFirstPersonActive) {
    // The view changes first, because the zone and the first person aim go by it. The arm goes
    // down before that aim is set, or `deactivateAimMode` would clear it again.
    firstPersonActive = isFirstPersonActive;
    deactivateAimMode();
    placeShootZone();
    updateFirstPersonAim();
}

void otherPowers::setAimModeSide(bool isRightHand) {
    aimsettings.handActive = isRightHand ? aimsettings.rightHand : aimsettings.leftHand;
    if (IKSystemManager && IKSystemManager->currentHandIKPos && IKSystemManager->rightHandIKPos && IKSystemManager->leftHandIKPos)
        IKSystemManager->changeArmSide(isRightHand);
    // In first person the zone hangs on the camera, so changing hands doesn't move it.
    if (!firstPersonActive) placeShootZone();
}

void otherPowers::placeShootZone() {
    const auto& zone = shootsettings.shootZone;
    const ref<transform> parent = firstPersonActive ? mainCameraTransform
            : aimsettings.handActive                ? &aimsettings.handActive->transform
                                                    : nullptr;
    if (!zone || !parent) return;
    zone->setParent(parent);
    // Set after the parent, to which the pose is relative. At the hand the offset is zero; in
    // first person it is that of `firstPersonShootPosition`, if there is one.
    zone->setLocalPose(firstPersonActive && shootsettings.firstPersonShootPosition ? shootsettings.firstPersonShootPosition->localPosition()
                                                                                   : vector3(),
            {});
}

// The screen

void otherPowers::changePlayerMode(bool state) {
    enableOrDisablePowerCursor(state);
    checkParableTrayectory(state);
}

void otherPowers::enableOrDisablePowerCursor(bool state) {
    if (!settings.cursor) return;
    settings.cursor->setActive(state);
    if (state) checkCustomReticle();
    else if (cursorRectTransform) cursorRectTransform->setAnchoredPosition({});
    if (playerCameraManager) playerCameraManager->checkUpdateReticleActiveState(state);
}

void otherPowers::checkCustomReticle() {
    if (!settings.cursor || !currentPower) return;
    const bool usesCustomReticle = currentPower->useCustomReticle;
    // One of the two is switched on and the other off, so a change of power swaps them.
    setActiveIfPresent(settings.customReticle, usesCustomReticle);
    setActiveIfPresent(settings.regularReticle, !usesCustomReticle);
    if (usesCustomReticle && settings.customReticleImage) settings.customReticleImage->setTexture(currentPower->customReticle);
}

void otherPowers::checkParableTrayectory(bool parableState) {
    if (!currentPower || !parable) return;
    const bool inThirdPerson = aimingInThirdPerson && currentPower->activateLaunchParableThirdPerson;
    const bool inFirstPerson = aimingInFirstPerson && currentPower->activateLaunchParableFirstPerson;
    // A power without `launchProjectile`, or without the setting for the current view, gives
    // false, which also turns off an arc left by the power before.
    const bool isWanted = parableState && currentPower->launchProjectile && (inThirdPerson || inFirstPerson);
    if (isWanted) parable->shootPosition = shootsettings.shootZone;
    // Switching on is repeated with each call, switching off is asked for when the arc is enabled.
    if (isWanted || parable->parableEnabled) parable->changeParableState(isWanted);
}
