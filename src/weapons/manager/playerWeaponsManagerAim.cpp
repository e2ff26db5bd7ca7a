// Up to the eye and down again. Camera, body, speed and jumps follow; `leaveAim` gives all of it back.
#include "blocks/glide.h"
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/ik/headTrack.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "platform/scene/sceneObject.h"
#include "weapons/attachments/simpleSniperSightSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerWeaponsManager::inputAimWeapon() {
    if (!generalWeaponsInputActive || !playerCanAIm() || !canUseWeaponsInput()) return;
    if (!isAimingWeapons() || isUsingFreeFireMode()) askForAim();
    else aimCurrentWeapon(false);
}
void playerWeaponsManager::inputStartOrStopAimWeapon(bool aimingWeapon) {
    if (!aimingWeapon) {                                // whoever lets go is heard at any time
        aimModeInputPressed = aimWhenItIsReady = false;
        if (isAimingWeapons() && !usingFreeFireMode && !usingDualWeapon) aimCurrentWeapon(false);
        return;
    }
    if (usingDualWeapon) return;
    if (generalWeaponsInputActive && playerCanAIm() && canUseWeaponsInput()) askForAim();
    aimWhenItIsReady = !isAimingWeapons();              // it may still be on its way into the hands, or only chosen
}
void playerWeaponsManager::askForAim() {
    aimModeInputPressed = true;
    if (isUsingWeapons()) aimCurrentWeapon(true);
    else drawToAim();
    if (!isAimingWeapons()) aimModeInputPressed = false;        // or no shot would raise it
}
void playerWeaponsManager::drawToAim() {
    if (!drawAndAimWeaponIfFireButtonPressed || !isThirdPersonView || weaponsAreMoving()) return;
    quickDrawWeaponThirdPersonAction();
    aimCurrentWeapon(true);
}
void playerWeaponsManager::aimCurrentWeaponWhenItIsReady(bool state) { aimWhenItIsReady = state, stopAimWhenItIsReady = false; }
void playerWeaponsManager::stopAimCurrentWeaponWhenItIsReady(bool state) { stopAimWhenItIsReady = state, aimWhenItIsReady = false; }

void playerWeaponsManager::aimCurrentWeapon(bool state) {
    if (!currentIKWeapon) return;
    isThirdPersonView ? aimOrDrawWeaponThirdPerson(state) : aimOrDrawWeaponFirstPerson(state);
    lastTimeFired = lastTimeWeaponUsed = now();
}
void playerWeaponsManager::aimOrDrawWeaponThirdPerson(bool state) {
    if (!state) return leaveAim();
    const bool isMeantNow = aimModeInputPressed && isUsingFreeFireMode();  // it was up for a shot only
    if ((aimingInThirdPerson && !isMeantNow) || !weaponsModeActive) return;
    const auto isCarried = [](const IKWeaponSystem& weapon) { return weapon.weaponSystemManager->carryingWeapon(); };     // one of a pair may hang on its holster
    bool handsAreThere = isUsingWeapons();
    forEachCurrent([&](IKWeaponSystem& weapon) {
        if (isCarried(weapon))
            handsAreThere = handsAreThere && (!usingDualWeapon ? weapon.isWeaponHandsOnPositionToAim()
                : weapon.usingRightHandDualWeapon ? weapon.isRightWeaponHandOnPositionToAim() : weapon.isLeftWeaponHandOnPositionToAim());
    });
    const bool isLow = isPlayerCrouching();
    if (!handsAreThere || !standUpForWeapon()) return;
    if (upperBodyRotationManager && isLow) upperBodyRotationManager->roseToAim = true;
    if (isMeantNow) disableFreeFireModeState();
    aimingInThirdPerson = true;
    checkPlayerCanJumpWhenAimingState();
    enableOrDisableGrabObjectsManager(true);
    forEachCurrent([&](IKWeaponSystem& weapon) {
        if (!aimingInThirdPerson || !isCarried(weapon)) return;
        weapon.aimOrDrawWeaponThirdPerson(true);
        weapon.weaponSystemManager->setWeaponAimState(true, false);
        weapon.weaponSystemManager->enableHUD(aimingInThirdPerson);
    });
    if (!aimingInThirdPerson) return;                   // what the weapon calls then has lowered it again
    enableOrDisableWeaponCursor(true);
    activateOrDeactivateAimMode(true);
    setAimAssistInThirdPersonState();
    if (const IKWeaponSystem& weapon = *currentIKWeapon; !usingDualWeapon && weapon.useLowerRotationSpeedAimedThirdPerson && playerCameraManager)
        playerCameraManager->changeRotationSpeedValue(weapon.verticalRotationSpeedAimedInThirdPerson, weapon.horizontalRotationSpeedAimedInThirdPerson);
    if (!runWhenAimingWeaponInThirdPerson || !playerManager || (aimingWeaponFromShooting && !runAlsoWhenFiringWithoutAiming)) return;
    runningPreviouslyAiming = playerManager->running && !startedToRun;
    startedToRun = !runningPreviouslyAiming;
    if (!playerManager->running) playerManager->checkIfCanRun();
}
void playerWeaponsManager::aimOrDrawWeaponFirstPerson(bool state) {
    if (!state) return leaveAim();
    if (aimingInFirstPerson || !weaponsModeActive || usingDualWeapon) return;
    if (!currentIKWeapon->canAimInFirstPerson || currentIKWeapon->moving) return;
    const IKWeaponSystem& weapon = *currentIKWeapon;
    aimingInFirstPerson = true;
    enableOrDisableGeneralWeaponCursor(true);
    currentIKWeapon->aimOrDrawWeaponFirstPerson(true);
    currentWeaponSystem->setWeaponAimState(false, true);
    if (!aimingInFirstPerson) return;
    enableOrDisableWeaponCursor(true);
    if (currentWeaponSystem->weaponSettings.disableHUDInFirstPersonAim) currentWeaponSystem->enableHUD(false);
    changeCameraFov(true);
    if (weapon.useLowerRotationSpeedAimed && playerCameraManager)
        playerCameraManager->changeRotationSpeedValue(weapon.verticalRotationSpeedAimedInFirstPerson, weapon.horizontalRotationSpeedAimedInFirstPerson);
    if (playerManager) playerManager->enableOrDisableAiminig(true);
    setAimAssistInFirstPersonState();
}
void playerWeaponsManager::leaveAim() {
    const bool third = std::exchange(aimingInThirdPerson, false), first = std::exchange(aimingInFirstPerson, false);
    aimFor(aims::none);
    if (!third && !first) return;
    forEachCurrent([&](IKWeaponSystem& weapon) {
        third ? weapon.aimOrDrawWeaponThirdPerson(false) : weapon.aimOrDrawWeaponFirstPerson(false);
        weapon.weaponSystemManager->setWeaponAimState(false, false);
        weapon.weaponSystemManager->enableHUD(first);
    });
    if (third) {
        checkPlayerCanJumpWhenAimingState();
        enableOrDisableGrabObjectsManager(false);
        activateOrDeactivateAimMode(false);
        setAimAssistInThirdPersonState();
        if (std::exchange(startedToRun, false) && stopRunIfPreviouslyNotRunning && playerManager) playerManager->stopRun();
        if (playerManager && playerManager->running) playerManager->setRunnningState(true);     // its wide view was that of the aim
    } else {
        changeCameraFov(false);
        if (playerManager) playerManager->enableOrDisableAiminig(false);
        setAimAssistInFirstPersonState();
    }
    if (playerCameraManager) playerCameraManager->setOriginalRotationSpeed();
    enableOrDisableWeaponCursor(isUsingWeapons());
    const bool wasLow = third && upperBodyRotationManager && std::exchange(upperBodyRotationManager->roseToAim, false);
    const bool canCrouch = !playerIsDead && canMove && playerManager;
    if (wasLow && canCrouch && !playerManager->running && !playerManager->actionActive) playerManager->setCrouchState(true);     // he hides again
}
void playerWeaponsManager::aimFor(aims why) {
    aimModeInputPressed = why == aims::asked;
    usingFreeFireMode = aimingWeaponFromShooting = why == aims::shot;
    checkToKeepWeaponAfterAimingWeaponFromShooting = why == aims::afterShot;
    checkToKeepWeaponAfterAimingWeaponFromShooting2_5d = why == aims::afterShotOnLine;
    if (playerCameraManager) {
        playerCameraManager->setAimingFromShootingState(aimingWeaponFromShooting);
        playerCameraManager->setCheckToKeepAfterAimingFromShootingState(checkToKeepWeaponAfterAimingWeaponFromShooting);
    }
    if (!playerManager) return;
    playerManager->setUsingFreeFireModeState(usingFreeFireMode);
    if (playerManager->checkToKeepWeaponAfterAimingWeaponFromShooting != checkToKeepWeaponAfterAimingWeaponFromShooting)
        playerManager->setCheckToKeepWeaponAfterAimingWeaponFromShootingState(checkToKeepWeaponAfterAimingWeaponFromShooting);
}

void playerWeaponsManager::checkPlayerCanJumpWhenAimingState() {
    if (!playerManager) return;
    if (aimingInThirdPerson && !canJumpWhileAimingThirdPerson) playerManager->hold(playerController::held::jump, this);
    else playerManager->letGo(playerController::held::jump, this);
}
void playerWeaponsManager::enableOrDisableGrabObjectsManager(bool state) {
    if (!canGrabObjectsCarryingWeapons || !grabObjectsManager) return;
    grabObjectsManager->setAimingState(state);
    if (!state) grabObjectsManager->dropObject();
}
void playerWeaponsManager::checkIfStopAimIfPlayerCantGetUpFromCrouch() {
    if (aimingInThirdPerson && playerManager && !playerManager->playerCanGetUpFromCrouch()) aimCurrentWeapon(false);
}

// Camera and body

void playerWeaponsManager::activateOrDeactivateAimMode(bool state) {
    const bool withCamera = !state || !aimingWeaponFromShooting || !canFireWeaponsWithoutAiming || useAimCameraOnFreeFireMode;
    if (state && withCamera) checkUseCustomCameraStateOnAim();
    if (playerCameraManager && withCamera) state ? playerCameraManager->activateAiming() : playerCameraManager->deactivateAiming();
    if (playerManager) playerManager->enableOrDisableAiminig(state);
    upperBodyRotationSystem* body = upperBodyRotationManager.get();
    if (!body) return;
    if (state && isThirdPersonView) {
        body->setUsingDualWeaponState(usingDualWeapon);
        forEachCurrent([&](IKWeaponSystem& weapon) {
            const IKWeaponInfo& info = *weapon.thirdPersonWeaponInfo;
            if (!info.useWeaponRotationPoint) return;
            if (!usingDualWeapon) body->setCurrentWeaponRotationPoint(info.weaponRotationPoint, info.rotationPointInfo, 1);
            else if (weapon.usingRightHandDualWeapon) body->setCurrentRightWeaponRotationPoint(info.weaponRotationPoint, info.rotationPointInfo, 1);
            else body->setCurrentLeftWeaponRotationPoint(info.weaponRotationPoint, info.rotationPointInfo, 1);
            body->setUsingWeaponRotationPointState(true);
        });
    }
    checkSetExtraRotationRoutine(state);
    body->enableOrDisableIKUpperBody(state);
    body->setCurrentBodyRotation(extraRotation);
}
void playerWeaponsManager::checkUseCustomCameraStateOnAim() {
    if (!leading() || !playerCameraManager) return;
    const IKWeaponInfo& info = *leading()->thirdPersonWeaponInfo;
    if (info.useCustomThirdPersonAimActive)
        playerCameraManager->setUseCustomThirdPersonAimActiveState(true, info.customDefaultThirdPersonAimRightStateName, info.customDefaultThirdPersonAimLeftStateName);
}
void playerWeaponsManager::checkSetExtraRotationRoutine(bool state) { changeExtraRotation = setExtraRotationRoutine(state); }
routine playerWeaponsManager::setExtraRotationRoutine(bool state) {
    if (targetRotation == 0 && extraRotation == 0) co_return;
    for (glide way(1);; co_await nextFrame()) {
        extraRotation = lerp(extraRotation, state ? targetRotation : 0, way.share());
        if (currentWeaponSceneObject) currentWeaponSceneObject->transform.setLocalEulerAngles({0, -extraRotation, 0});
        if (upperBodyRotationManager) upperBodyRotationManager->setCurrentBodyRotation(extraRotation);
        if (way.isOver()) break;
    }
}
void playerWeaponsManager::resetCurrentWeaponRotation(ref<IKWeaponSystem> weapon) { if (weapon) weapon->object().transform.setLocalRotation({}); }
void playerWeaponsManager::enableOrDisableIKUpperBodyExternally(bool state) {
    checkSetExtraRotationRoutine(state);
    if (!upperBodyRotationManager) return;
    upperBodyRotationManager->enableOrDisableIKUpperBody(state);
    if (state) upperBodyRotationManager->setUsingWeaponRotationPointState(true);
}
void playerWeaponsManager::checkShakeUpperBodyRotationRoutine(float extraAngleValue, float speedValue) {
    if (upperBodyRotationManager) upperBodyRotationManager->checkShakeUpperBodyRotationRoutine(extraAngleValue, speedValue);
}
void playerWeaponsManager::checkDualWeaponShakeUpperBodyRotationRoutine(float extraAngleValue, float speedValue, bool isRightWeapon) {
    checkShakeUpperBodyRotationRoutine(isRightWeapon ? std::fabs(extraAngleValue) : -std::fabs(extraAngleValue), speedValue);
}

/// Nobody looks through it who only raises the weapon for a shot.
void playerWeaponsManager::checkSniperSightUsedOnWeapon(bool state) {
    if (mainSimpleSniperSightSystem) mainSimpleSniperSightSystem->enableOrDisableSniperSight(state && !aimingWeaponFromShooting);
}

// Help with the aim

/// On a fixed view every aim has a cursor, whether a target is looked for or not.
void playerWeaponsManager::setAimAssistInThirdPersonState() {
    if (!playerCameraManager) return;
    playerCamera& view = *playerCameraManager;
    const bool isFree = view.isCameraTypeFree();
    if (isFree && !useAimAssistInThirdPerson) {
        if (!aimingInThirdPerson) view.setCurrentLockedCameraCursor(nullptr);
        return;
    }
    const bool aimsByKey = !aimingWeaponFromShooting && aimModeInputPressed, looksAbout = !aimingInThirdPerson && !view.lookingAtTarget;
    checkAimAssistState = !keepLookAtTargetActiveWhenFiringWithoutAiming || aimsByKey || looksAbout || !isFree;
    if (!checkAimAssistState) return;
    if (useAimAssistInThirdPerson) prepareAimAssist();
    view.setCurrentLockedCameraCursor(aimingInThirdPerson ? cursorRectTransform : nullptr);
    if (!isFree && useAimAssistInThirdPerson && useAimAssistInLockedCamera) view.setLookAtTargetOnLockedCameraState();
    view.setLookAtTargetState(aimingInThirdPerson, nullptr);
    view.disableStrafeModeActivateFromNoTargetsFoundActive();
}
void playerWeaponsManager::setAimAssistInFirstPersonState() {
    if (!useAimAssistInFirstPerson || !playerCameraManager || (!aimingInFirstPerson && playerCameraManager->lookingAtTarget)) return;
    prepareAimAssist();
    playerCameraManager->setLookAtTargetState(aimingInFirstPerson, nullptr);
}
void playerWeaponsManager::prepareAimAssist() {
    playerCamera& view = *playerCameraManager;
    if (view.isCameraTypeFree()) {
        view.lookAtTargetSpeed = aimAssistLookAtTargetSpeed;
        view.setLookAtTargetEnabledStateDuration(true, view.timeToStopAimAssist, true);
    }
    view.setMaxDistanceToCameraCenter(useMaxDistanceToCameraCenterAimAssist, maxDistanceToCameraCenterAimAssist);
}

// Fields of view

void playerWeaponsManager::enableOrDisableWeaponsCamera(bool state) { if (weaponsCamera && weaponsCamera->isEnabled() != state) weaponsCamera->setEnabled(state); }
void playerWeaponsManager::changeCameraFov(bool increaseFov) {
    if (!playerCameraManager || !leading()) return;
    disablePlayerRunningState();
    playerCameraManager->disableZoom();
    const float speed = leading()->aimFovSpeed;
    playerCameraManager->setMainCameraFov(increaseFov ? leading()->aimFovValue : playerCameraManager->getOriginalCameraFov(), speed);
    if (weaponsCamera && weaponsCamera->fieldOfView != originalWeaponsCameraFov) changeWeaponsCameraFov(false, originalWeaponsCameraFov, speed);
}
void playerWeaponsManager::changeWeaponsCameraFov(bool increaseFov, float targetFov, float speed) {
    if (weaponsCamera) cameraFovRoutine = changeWeaponsCameraFovRoutine(increaseFov ? targetFov : originalWeaponsCameraFov, speed);
}
routine playerWeaponsManager::changeWeaponsCameraFovRoutine(float targetFov, float speed) {
    while (weaponsCamera->fieldOfView != targetFov) {
        weaponsCamera->fieldOfView = speed > 0 ? moveToward(weaponsCamera->fieldOfView, targetFov, frameTime() * speed) : targetFov;
        co_await nextFrame();
    }
}
void playerWeaponsManager::setPlayerRunningState(bool state, ref<IKWeaponSystem> IKWeaponToUse) {
    const IKWeaponSystem& weapon = usingDualWeapon ? *currentRightIKWeapon : *IKWeaponToUse;
    const IKWeaponInfo& info = *weapon.firstPersonWeaponInfo;
    IKWeaponToUse->setPlayerRunningState(state);
    playerRunningWithNewFov = state;
    if (!playerCameraManager) return;
    playerCameraManager->setMainCameraFov(state ? info.newFovOnRun : playerCameraManager->getOriginalCameraFov(), info.changeFovSpeed);
    if (!state || !playerCameraManager->usingZoomOn) return;
    changeWeaponsCameraFov(false, originalWeaponsCameraFov, weapon.aimFovSpeed);
    playerCameraManager->disableZoom();
}
void playerWeaponsManager::disablePlayerRunningState() { if (leading() && leading()->playerRunning) setPlayerRunningState(false, leading()); }
void playerWeaponsManager::resetPlayerRunningState() {
    playerRunningWithNewFov = false;
    if (playerCameraManager) playerCameraManager->setOriginalCameraFov();
}
