// Up to the eye and down again. Camera, body, speed and jumps follow; `stopAiming` gives all of it back.
#include "blocks/easedMove.h"
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/ik/headTrack.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "weapons/attachments/simpleSniperSightSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

void playerWeaponsManager::inputAimWeapon() {
    if (!generalWeaponsInputActive || !playerCanAIm() || !canUseWeaponsInput()) return;
    if (!isAimingWeapons() || isUsingFreeFireMode()) inner->aimByKey();
    else aimCurrentWeapon(false);
}

void playerWeaponsManager::inputStartOrStopAimWeapon(bool aimingWeapon) {
    if (!aimingWeapon) {  // whoever lets go is heard at any time
        aimModeInputPressed = aimWhenItIsReady = false;
        if (isAimingWeapons() && !usingFreeFireMode && !usingDualWeapon) aimCurrentWeapon(false);
        return;
    }
    if (usingDualWeapon) return;
    if (generalWeaponsInputActive && playerCanAIm() && canUseWeaponsInput()) inner->aimByKey();
    aimWhenItIsReady = !isAimingWeapons();  // it may still be on its way into the hands, or only chosen
}

void playerWeaponsManager::internals::aimByKey() {
    manager.aimModeInputPressed = true;
    if (manager.isUsingWeapons()) manager.aimCurrentWeapon(true);
    else drawToAim();
    if (!manager.isAimingWeapons()) manager.aimModeInputPressed = false;  // or no shot would raise it
}

void playerWeaponsManager::internals::drawToAim() {
    if (nextShotDrawsWeapon && !manager.currentIKWeapon->moving)
        return manager.checkIfDrawSingleOrDualWeapon();  // whoever aims means it, too
    if (!manager.drawAndAimWeaponIfFireButtonPressed || !manager.isThirdPersonView || manager.weaponsAreMoving()) return;
    manager.quickDrawWeaponThirdPersonAction();
    manager.aimCurrentWeapon(true);
}

void playerWeaponsManager::aimCurrentWeaponWhenItIsReady(bool isRequested) { aimWhenItIsReady = isRequested, stopAimWhenItIsReady = false; }

void playerWeaponsManager::stopAimCurrentWeaponWhenItIsReady(bool isRequested) {
    stopAimWhenItIsReady = isRequested, aimWhenItIsReady = false;
}

void playerWeaponsManager::aimCurrentWeapon(bool state) {
    if (!currentIKWeapon) return;
    isThirdPersonView ? aimOrDrawWeaponThirdPerson(state) : aimOrDrawWeaponFirstPerson(state);
    lastTimeFired = lastTimeWeaponUsed = now();
}

void playerWeaponsManager::aimOrDrawWeaponThirdPerson(bool state) {
    if (!state) return inner->stopAiming();
    const bool becomesManual = aimModeInputPressed && isUsingFreeFireMode();  // it was up for a shot only
    if ((aimingInThirdPerson && !becomesManual) || !weaponsModeActive) return;
    // one of a pair may hang on its holster
    const auto isCarried = [](const IKWeaponSystem& weapon) { return weapon.weaponSystemManager->carryingWeapon(); };
    bool handsAreReady = isUsingWeapons();
    inner->forEachCurrentWeapon([&](IKWeaponSystem& weapon) {
        if (isCarried(weapon))
            handsAreReady = handsAreReady
                    && (!usingDualWeapon                              ? weapon.isWeaponHandsOnPositionToAim()
                                    : weapon.usingRightHandDualWeapon ? weapon.isRightWeaponHandOnPositionToAim()
                                                                      : weapon.isLeftWeaponHandOnPositionToAim());
    });
    if (!handsAreReady || (playerManager && !playerManager->riseToAim())) return;
    if (becomesManual) disableFreeFireModeState();
    aimingInThirdPerson = true;
    checkPlayerCanJumpWhenAimingState();
    enableOrDisableGrabObjectsManager(true);
    inner->forEachCurrentWeapon([&](IKWeaponSystem& weapon) {
        if (!aimingInThirdPerson || !isCarried(weapon)) return;
        weapon.aimOrDrawWeaponThirdPerson(true);
        weapon.weaponSystemManager->setWeaponAimState(true, false);
        weapon.weaponSystemManager->enableHUD(aimingInThirdPerson);
    });
    if (!aimingInThirdPerson) return;  // what the weapon calls then has lowered it again
    enableOrDisableWeaponCursor(true);
    activateOrDeactivateAimMode(true);
    setAimAssistInThirdPersonState();
    if (const IKWeaponSystem& weapon = *currentIKWeapon;
            !usingDualWeapon && weapon.useLowerRotationSpeedAimedThirdPerson && playerCameraManager)
        playerCameraManager->changeRotationSpeedValue(weapon.verticalRotationSpeedAimedInThirdPerson,
                weapon.horizontalRotationSpeedAimedInThirdPerson);
    if (!runWhenAimingWeaponInThirdPerson || !playerManager || (aimingWeaponFromShooting && !runAlsoWhenFiringWithoutAiming)) return;
    runningPreviouslyAiming = playerManager->running && !inner->runStartedByAim;
    inner->runStartedByAim = !runningPreviouslyAiming;
    if (!playerManager->running) playerManager->checkIfCanRun();
}

void playerWeaponsManager::aimOrDrawWeaponFirstPerson(bool state) {
    if (!state) return inner->stopAiming();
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
        playerCameraManager->changeRotationSpeedValue(weapon.verticalRotationSpeedAimedInFirstPerson,
                weapon.horizontalRotationSpeedAimedInFirstPerson);
    if (playerManager) playerManager->enableOrDisableAiminig(true);
    setAimAssistInFirstPersonState();
}

void playerWeaponsManager::internals::stopAiming() {
    const bool wasThirdPerson = std::exchange(manager.aimingInThirdPerson, false),
               wasFirstPerson = std::exchange(manager.aimingInFirstPerson, false);
    setAimReason(aimReason::none);
    if (!wasThirdPerson && !wasFirstPerson) return;
    forEachCurrentWeapon([&](IKWeaponSystem& weapon) {
        wasThirdPerson ? weapon.aimOrDrawWeaponThirdPerson(false) : weapon.aimOrDrawWeaponFirstPerson(false);
        weapon.weaponSystemManager->setWeaponAimState(false, false);
        weapon.weaponSystemManager->enableHUD(wasFirstPerson);
    });
    if (wasThirdPerson) {
        manager.checkPlayerCanJumpWhenAimingState();
        manager.enableOrDisableGrabObjectsManager(false);
        manager.activateOrDeactivateAimMode(false);
        manager.setAimAssistInThirdPersonState();
        if (std::exchange(runStartedByAim, false) && manager.stopRunIfPreviouslyNotRunning && manager.playerManager)
            manager.playerManager->stopRun();
        // the aim took the run's wide view
        if (manager.playerManager && manager.playerManager->running) manager.playerManager->setRunnningState(true);
    } else {
        manager.changeCameraFov(false);
        if (manager.playerManager) manager.playerManager->enableOrDisableAiminig(false);
        manager.setAimAssistInFirstPersonState();
    }
    if (manager.playerCameraManager) manager.playerCameraManager->setOriginalRotationSpeed();
    manager.enableOrDisableWeaponCursor(manager.isUsingWeapons());
    if (wasThirdPerson && manager.playerManager) manager.playerManager->crouchAfterAim();
}

void playerWeaponsManager::internals::setAimReason(aimReason newState) {
    manager.aimModeInputPressed = newState == aimReason::manual;
    manager.usingFreeFireMode = manager.aimingWeaponFromShooting = newState == aimReason::freeFire;
    manager.checkToKeepWeaponAfterAimingWeaponFromShooting = newState == aimReason::afterShot;
    manager.checkToKeepWeaponAfterAimingWeaponFromShooting2_5d = newState == aimReason::shotIn2_5d;
    if (manager.playerCameraManager) {
        manager.playerCameraManager->setAimingFromShootingState(manager.aimingWeaponFromShooting);
        manager.playerCameraManager->setCheckToKeepAfterAimingFromShootingState(manager.checkToKeepWeaponAfterAimingWeaponFromShooting);
    }
    if (!manager.playerManager) return;
    manager.playerManager->setUsingFreeFireModeState(manager.usingFreeFireMode);
    if (manager.playerManager->checkToKeepWeaponAfterAimingWeaponFromShooting != manager.checkToKeepWeaponAfterAimingWeaponFromShooting)
        manager.playerManager
                ->setCheckToKeepWeaponAfterAimingWeaponFromShootingState(manager.checkToKeepWeaponAfterAimingWeaponFromShooting);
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
    upperBodyRotationSystem* upperBody = upperBodyRotationManager.get();
    if (!upperBody) return;
    if (state && isThirdPersonView) {
        upperBody->setUsingDualWeaponState(usingDualWeapon);
        inner->forEachCurrentWeapon([&](IKWeaponSystem& weapon) {
            const IKWeaponInfo& info = *weapon.thirdPersonWeaponInfo;
            if (!info.useWeaponRotationPoint) return;
            if (!usingDualWeapon) upperBody->setCurrentWeaponRotationPoint(info.weaponRotationPoint, info.rotationPointInfo, 1);
            else if (weapon.usingRightHandDualWeapon)
                upperBody->setCurrentRightWeaponRotationPoint(info.weaponRotationPoint, info.rotationPointInfo, 1);
            else upperBody->setCurrentLeftWeaponRotationPoint(info.weaponRotationPoint, info.rotationPointInfo, 1);
            upperBody->setUsingWeaponRotationPointState(true);
        });
    }
    checkSetExtraRotationRoutine(state);
    upperBody->enableOrDisableIKUpperBody(state);
    upperBody->setCurrentBodyRotation(extraRotation);
}

void playerWeaponsManager::checkUseCustomCameraStateOnAim() {
    if (!inner->mainHandWeapon() || !playerCameraManager) return;
    const IKWeaponInfo& info = *inner->mainHandWeapon()->thirdPersonWeaponInfo;
    if (info.useCustomThirdPersonAimActive)
        playerCameraManager->setUseCustomThirdPersonAimActiveState(true, info.customDefaultThirdPersonAimRightStateName,
                info.customDefaultThirdPersonAimLeftStateName);
}

void playerWeaponsManager::checkSetExtraRotationRoutine(bool toTarget) {
    inner->changeExtraRotation = internals::easeExtraRotation(*this, toTarget);
}

routine playerWeaponsManager::internals::easeExtraRotation(playerWeaponsManager& manager, bool toTarget) {
    if (manager.targetRotation == 0 && manager.extraRotation == 0) co_return;
    for (easedMove easing(1);; co_await nextFrame()) {
        manager.extraRotation = lerp(manager.extraRotation, toTarget ? manager.targetRotation : 0, easing.nextLerpFactor());
        if (manager.currentWeaponSceneObject)
            manager.currentWeaponSceneObject->transform.setLocalEulerAngles({0, -manager.extraRotation, 0});
        if (manager.upperBodyRotationManager) manager.upperBodyRotationManager->setCurrentBodyRotation(manager.extraRotation);
        if (easing.isOver()) break;
    }
}

void playerWeaponsManager::resetCurrentWeaponRotation(ref<IKWeaponSystem> weapon) {
    if (weapon) weapon->object().transform.setLocalRotation({});
}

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

/// Not for a weapon that is raised only for a shot.
void playerWeaponsManager::checkSniperSightUsedOnWeapon(bool state) {
    if (mainSimpleSniperSightSystem) mainSimpleSniperSightSystem->enableOrDisableSniperSight(state && !aimingWeaponFromShooting);
}

// Help with the aim

/// On a fixed view every aim has a cursor, whether a target is looked for or not.
void playerWeaponsManager::setAimAssistInThirdPersonState() {
    if (!playerCameraManager) return;
    playerCamera& cameraRig = *playerCameraManager;
    const bool isFree = cameraRig.isCameraTypeFree();
    if (isFree && (!useAimAssistInThirdPerson || cameraRig.lookintAtTargetByInput)) {  // who has locked on needs no help
        if (!aimingInThirdPerson) cameraRig.setCurrentLockedCameraCursor(nullptr);
        return;
    }
    const bool aimsByKey = !aimingWeaponFromShooting && aimModeInputPressed;
    checkAimAssistState = !keepLookAtTargetActiveWhenFiringWithoutAiming || aimsByKey || !aimingInThirdPerson || !isFree;
    if (!checkAimAssistState) return;
    if (useAimAssistInThirdPerson) inner->prepareAimAssist();
    cameraRig.setCurrentLockedCameraCursor(aimingInThirdPerson ? cursorRectTransform : nullptr);
    if (!isFree && useAimAssistInThirdPerson && useAimAssistInLockedCamera) cameraRig.setLookAtTargetOnLockedCameraState();
    cameraRig.setLookAtTargetState(aimingInThirdPerson, nullptr);
    cameraRig.disableStrafeModeActivateFromNoTargetsFoundActive();
}

void playerWeaponsManager::setAimAssistInFirstPersonState() {
    if (!useAimAssistInFirstPerson || !playerCameraManager || playerCameraManager->lookintAtTargetByInput) return;
    inner->prepareAimAssist();
    playerCameraManager->setLookAtTargetState(aimingInFirstPerson, nullptr);
}

void playerWeaponsManager::internals::prepareAimAssist() {
    playerCamera& cameraRig = *manager.playerCameraManager;
    if (!manager.isAimingWeapons()) cameraRig.stopLookAtTargetEnabledStateDuration();  // or it ended what he locks on next
    else if (cameraRig.isCameraTypeFree()) {
        cameraRig.setLookAtTargetSpeedValue(manager.aimAssistLookAtTargetSpeed);
        cameraRig.setLookAtTargetEnabledStateDuration(true, cameraRig.timeToStopAimAssist, true);
    }
    cameraRig.setMaxDistanceToCameraCenter(manager.useMaxDistanceToCameraCenterAimAssist, manager.maxDistanceToCameraCenterAimAssist);
}

// Fields of view

void playerWeaponsManager::enableOrDisableWeaponsCamera(bool state) {
    if (weaponsCamera && weaponsCamera->isEnabled() != state) weaponsCamera->setEnabled(state);
}

void playerWeaponsManager::changeCameraFov(bool isAiming) {
    if (!playerCameraManager || !inner->mainHandWeapon()) return;
    disablePlayerRunningState();
    playerCameraManager->disableZoom();
    const float speed = inner->mainHandWeapon()->aimFovSpeed;
    playerCameraManager->setMainCameraFov(isAiming ? inner->mainHandWeapon()->aimFovValue : playerCameraManager->getOriginalCameraFov(),
            speed);
    if (weaponsCamera && weaponsCamera->fieldOfView != originalWeaponsCameraFov)
        changeWeaponsCameraFov(false, originalWeaponsCameraFov, speed);
}

void playerWeaponsManager::changeWeaponsCameraFov(bool useTargetFov, float targetFov, float speed) {
    if (weaponsCamera)
        inner->cameraFovRoutine =
                internals::changeWeaponsCameraFovRoutine(*this, useTargetFov ? targetFov : originalWeaponsCameraFov, speed);
}

routine playerWeaponsManager::internals::changeWeaponsCameraFovRoutine(playerWeaponsManager& manager, float targetFov, float speed) {
    while (manager.weaponsCamera->fieldOfView != targetFov) {
        manager.weaponsCamera->fieldOfView =
                speed > 0 ? moveToward(manager.weaponsCamera->fieldOfView, targetFov, frameTime() * speed) : targetFov;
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

void playerWeaponsManager::disablePlayerRunningState() {
    if (inner->mainHandWeapon() && inner->mainHandWeapon()->playerRunning) setPlayerRunningState(false, inner->mainHandWeapon());
}

void playerWeaponsManager::resetPlayerRunningState() {
    playerRunningWithNewFov = false;
    if (playerCameraManager) playerCameraManager->setOriginalCameraFov();
}

void playerWeaponsManager::stopChangeWeaponsCameraFovRoutine() { inner->cameraFovRoutine.stop(); }

void playerWeaponsManager::stopSetExtraRotationRoutine() { inner->changeExtraRotation.stop(); }
