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

// Why it is up

/// Camera and controller hear of changes only: firearms tell them the same.
void otherPowers::aimFor(aims why) {
    aim = why;
    const bool shoots = why == aims::shot, waits = why == aims::afterShot;
    aimingInThirdPerson = why != aims::none;
    weaponAimedFromFiringActive = shoots || waits;
    checkToKeepPowersAfterAimingPowerFromShooting2_5d = why == aims::afterShotOnLine;
    if (std::exchange(aimingPowerFromShooting, shoots) != shoots) {
        usingFreeFireMode = shoots;
        if (playerCameraManager) playerCameraManager->setAimingFromShootingState(shoots);
        if (playerControllerManager) playerControllerManager->setUsingFreeFireModeState(shoots);
    }
    if (std::exchange(checkToKeepPowersAfterAimingPowerFromShooting, waits) == waits) return;
    if (playerCameraManager) playerCameraManager->setCheckToKeepAfterAimingFromShootingState(waits);
    if (playerControllerManager) playerControllerManager->setCheckToKeepWeaponAfterAimingWeaponFromShootingState(waits);
}
/// Nobody aims lying low.
bool otherPowers::canAim() {
    if (!currentPower || !settings.aimModeEnabled || !canMoveNow()) return false;
    if (playerControllerManager->isPlayerOnFirstPerson() || playerControllerManager->isSphereModeActive()) return false;
    return playerControllerManager->riseToAim();
}
void otherPowers::raiseArm(aims why) {
    const bool begins = aim == aims::none;
    aimFor(why);
    activateAimMode();
    if (!begins || why != aims::asked || !runWhenAimingPowerInThirdPerson || running) return;
    playerControllerManager->checkIfCanRun();
    startedToRun = running;
}
void otherPowers::useAimMode() {
    const bool isMeantNow = aimModeInputPressed && aim != aims::asked;     // it was up for a shot only
    if (aim != aims::none && !isMeantNow) deactivateAimMode();
    else if (canAim()) raiseArm(aims::asked);
}
void otherPowers::inputSetAimPowerState(bool state) {
    if (state && (!powersModeActive || playerIsBusy())) return;            // a release always counts
    aimModeInputPressed = state;
    if (state ? aim != aims::asked : aim == aims::asked) useAimMode();
}
void otherPowers::aimOrKeepPowerInThirdPerson(bool state) { if (aimingInThirdPerson != state) aimFor(state ? aims::asked : aims::none); }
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
    if (playerCameraManager && !cameraAims && (!usingFreeFireMode || useAimCameraOnFreeFireMode)) {
        cameraAims = true;
        playerCameraManager->activateAiming();
    }
    armIsUp = usingPowers = true;
    if (playerControllerManager) playerControllerManager->enableOrDisableAiminig(true);
    enableOrDisablePowerCursor(true);
    if (grabObjectsManager) grabObjectsManager->setAimingState(true);
    bendBody(true);
    assistAim(true);
    checkParableTrayectory(true);
    if (!usingFreeFireMode && useLowerRotationSpeedAimedThirdPerson && playerCameraManager)
        playerCameraManager->changeRotationSpeedValue(verticalRotationSpeedAimedInThirdPerson, horizontalRotationSpeedAimedInThirdPerson);
}
void otherPowers::deactivateAimMode() {
    if (!isAimingPower() && !armIsUp) return;
    aimFor(aims::none);
    aimingInFirstPerson = usingPowers = aimModeInputPressed = false;
    enableOrDisablePowerCursor(false);
    checkParableTrayectory(false);
    if (trigger == triggers::marking) pull(triggers::free);
    if (!std::exchange(armIsUp, false)) return;

    if (std::exchange(cameraAims, false) && playerCameraManager) {
        if (playerCameraManager->isFirstPersonActive()) playerCameraManager->aimingInThirdPerson = false;      // that view has its own state
        else playerCameraManager->deactivateAiming();
    }
    if (playerControllerManager) playerControllerManager->enableOrDisableAiminig(false);
    if (grabObjectsManager) grabObjectsManager->checkIfDropObjectIfNotPhysical(true);
    bendBody(false);
    assistAim(false);
    if (useLowerRotationSpeedAimedThirdPerson && playerCameraManager) playerCameraManager->setOriginalRotationSpeed();
    if (std::exchange(startedToRun, false) && stopRunIfPreviouslyNotRunning) stopRun();
    if (playerControllerManager) playerControllerManager->hideAgain();
}
/// Arm, chest and head.
void otherPowers::bendBody(bool state) {
    if (IKSystemManager) {
        if (headLookWhenAiming) IKSystemManager->setHeadLookState(state, headLookSpeed, headLookTarget);
        if (state) IKSystemManager->changeArmState(1);
        else IKSystemManager->changeArmState(0);
    }
    if (!upperBodyRotationManager) return;
    if (state && usePowerRotationPoint) {
        upperBodyRotationManager->setCurrentWeaponRotationPoint(powerRotationPoint, rotationPointInfo, -1);
        upperBodyRotationManager->setUsingWeaponRotationPointState(true);
    }
    upperBodyRotationManager->enableOrDisableIKUpperBody(state);
}
void otherPowers::assistAim(bool state) {
    if (!useAimAssistInThirdPerson || !playerCameraManager) return;
    playerCameraManager->setCurrentLockedCameraCursor(state ? cursorRectTransform : nullptr);
    playerCameraManager->setMaxDistanceToCameraCenter(useMaxDistanceToCameraCenterAimAssist, maxDistanceToCameraCenterAimAssist);
    if (state && !playerCameraManager->isCameraTypeFree() && useAimAssistInLockedCamera) playerCameraManager->setLookAtTargetOnLockedCameraState();
    playerCameraManager->setLookAtTargetState(state, {});
    if (state) playerCameraManager->disableStrafeModeActivateFromNoTargetsFoundActive();
}
/// In an act the arm belongs to it.
void otherPowers::enableOrDisableIKOnPowersDuringAction(bool state) {
    actionActive = !state;
    if (state && !armIsUp) return;
    if (upperBodyRotationManager) upperBodyRotationManager->enableOrDisableIKUpperBody(state);
    if (IKSystemManager) IKSystemManager->changeArmState(state ? 1 : 0);
}

// Aimed for a shot only

void otherPowers::enterFreeFire() {
    if (!canFirePowersWithoutAiming || firstPersonActive || playerControllerManager->isPlayerNavMeshEnabled()) return;
    const bool onLine = playerControllerManager->isPlayerMovingOn2_5dWorld();
    if (aim == aims::afterShot) return aimFor(aims::shot);
    if (aim != aims::none || !canAim()) return;
    aimModeInputPressed = false;
    raiseArm(onLine ? aims::afterShotOnLine : aims::shot);
}
void otherPowers::checkFreeFireIsOver() {
    const bool waits = aim == aims::afterShot || aim == aims::afterShotOnLine;
    if (waits && trigger != triggers::burst && !firstPersonActive && now() > lastTimeFired + timeToStopAimAfterStopFiring) disableFreeFireModeAfterStopFiring();
}
void otherPowers::disableFreeFireModeAfterStopFiring() {
    if (headTrackManager) headTrackManager->setOriginalCameraBodyWeightValue();
    deactivateAimMode();
}
void otherPowers::disableFreeFireModeState() { if (aim != aims::none) aimFor(aims::asked); }
void otherPowers::resetPowerFiringAndAimingIfPlayerDisabled() {
    if (!powersModeActive) return;
    letGo();
    if (IKSystemManager) IKSystemManager->disableArmsState();
}

// The view

/// Through one's own eyes a power is always aimed, and no arm is needed for it.
void otherPowers::settleFirstPersonAim() {
    const bool isAimed = firstPersonActive && powersModeActive && canMove && currentPower;
    if (isAimed == aimingInFirstPerson) return;
    aimingInFirstPerson = usingPowers = isAimed;
    enableOrDisablePowerCursor(isAimed);
    checkParableTrayectory(isAimed);
}
void otherPowers::changeCameraToThirdOrFirstView(bool isFirstPersonActive) {
    firstPersonActive = isFirstPersonActive;
    deactivateAimMode();
    placeShootZone();
    settleFirstPersonAim();
}
void otherPowers::setAimModeSide(bool state) {
    aimsettings.handActive = state ? aimsettings.rightHand : aimsettings.leftHand;
    if (IKSystemManager && IKSystemManager->currentHandIKPos && IKSystemManager->rightHandIKPos && IKSystemManager->leftHandIKPos) IKSystemManager->changeArmSide(state);
    if (!firstPersonActive) placeShootZone();
}
void otherPowers::placeShootZone() {
    const auto& zone = shootsettings.shootZone;
    const ref<transform> place = firstPersonActive ? mainCameraTransform : aimsettings.handActive ? &aimsettings.handActive->transform : nullptr;
    if (!zone || !place) return;
    zone->setParent(place);
    zone->setLocalPose(firstPersonActive && shootsettings.firstPersonShootPosition ? shootsettings.firstPersonShootPosition->localPosition() : vector3(), {});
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
    const bool hasOwn = currentPower->useCustomReticle;
    show(settings.customReticle, hasOwn);
    show(settings.regularReticle, !hasOwn);
    if (hasOwn && settings.customReticleImage) settings.customReticleImage->setTexture(currentPower->customReticle);
}
void otherPowers::checkParableTrayectory(bool parableState) {
    if (!currentPower || !parable) return;
    const bool fromBehind = aimingInThirdPerson && currentPower->activateLaunchParableThirdPerson;
    const bool byOwnEyes = aimingInFirstPerson && currentPower->activateLaunchParableFirstPerson;
    const bool isWanted = parableState && currentPower->launchProjectile && (fromBehind || byOwnEyes);
    if (isWanted) parable->shootPosition = shootsettings.shootZone;
    if (isWanted || parable->parableEnabled) parable->changeParableState(isWanted);
}
