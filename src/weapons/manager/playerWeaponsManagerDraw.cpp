// Into the hands and back. In third person a hand goes first; the rig moves the weapon when it is there.
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerController.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/scene/sceneObject.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// By the same key others draw their blades.
static bool hasFistsUpForNoBlade(const sceneObject& who) {
    const auto fists = who.get<closeCombatSystem>();
    const auto blades = who.get<meleeWeaponsGrabbedManager>();
    return fists && fists->currentPlayerMode && !(blades && blades->meleeWeaponsGrabbedManagerActive);
}
void playerWeaponsManager::inputDrawWeapon() {
    const bool lowersFists = !weaponsModeActive && anyWeaponAvailable && !playerIsBusy() && hasFistsUpForNoBlade(object());
    if (generalWeaponsInputActive && lowersFists) setWeaponsModeActive(true);
    if (!generalWeaponsInputActive || !canUseWeaponsInput() || usingDualWeapon || currentIKWeapon->moving || weaponsAreMoving()) return;
    if (currentIKWeapon->weaponConfiguredAsDualWeapon) changeToPairOf(*currentIKWeapon);
    else drawOrKeepWeaponInput();
    disableFreeFireModeState();
    drawWhenItIsReady = keepWhenItIsReady = false;
}
void playerWeaponsManager::drawWeaponAIInput() { if (!isCarriedInThisView()) drawOrKeepWeapon(true); }
void playerWeaponsManager::keepWeaponAIInput() { if (isCarriedInThisView()) drawOrKeepWeapon(false); }
void playerWeaponsManager::drawCurrentWeaponWhenItIsReady(bool state) { if (!isUsingWeapons()) drawWhenItIsReady = state; }
void playerWeaponsManager::keepCurrentWeaponWhenItIsReady(bool state) { if (isUsingWeapons()) keepWhenItIsReady = state; }

void playerWeaponsManager::drawOrKeepWeapon(bool state) {
    if (!currentIKWeapon) return;
    isThirdPersonView ? drawOrKeepWeaponThirdPerson(state) : drawOrKeepWeaponFirstPerson(state);
    if (state) {
        setWeaponRemainAmmoFromInventory(currentWeaponSystem);
        checkShowWeaponSlotsParentWhenWeaponSelected(leading()->getWeaponSystemKeyNumber());
        updateCurrentChoosedDualWeaponIndex();
        checkToUpdateInventoryWeaponAmmoText();
    }
    lastTimeFired = lastTimeWeaponUsed = lastTimeDrawWeapon = now();
}
void playerWeaponsManager::setCarried(bool state) {
    carryingWeaponInThirdPerson = state && isThirdPersonView;
    carryingWeaponInFirstPerson = state && !isThirdPersonView;
    if (currentWeaponSystem) currentWeaponSystem->setWeaponCarryState(carryingWeaponInThirdPerson, carryingWeaponInFirstPerson);
}
/// They may have been busy with a pair until now.
void playerWeaponsManager::prepareHands() { if (IKManager) usingDualWeapon ? IKManager->setUsingDualWeaponState(true) : IKManager->disableUsingDualWeaponState(); }
bool playerWeaponsManager::standUpForWeapon() {
    if (isPlayerCrouching()) playerManager->crouch();
    return !isPlayerCrouching();
}

void playerWeaponsManager::drawOrKeepWeaponThirdPerson(bool state) {
    IKWeaponSystem& weapon = *currentIKWeapon;
    if (state && !weaponsModeActive) return;
    lockCursorAgain();
    if (state && playerManager && !playerManager->canCrouchWhenUsingWeaponsOnThirdPerson && !standUpForWeapon()) return;
    if (useQuickDrawWeapon || (usingDualWeapon && weapon.isQuickDrawKeepDualWeaponActive())) {
        state ? quickDrawWeaponThirdPersonAction() : quickKeepWeaponThirdPersonAction();
        enableOrDisableWeaponCursor(state);
        return;
    }
    const std::shared_ptr<IKWeaponInfo> info = weapon.thirdPersonWeaponInfo;
    if (!state) leaveAim();
    setCarried(state);
    enableOrDisableWeaponsHUD(state);
    if (state) {
        if (!usingDualWeapon) getCurrentWeapon();
        updateWeaponHUDInfo();
        updateAmmo();
        weapon.checkWeaponSidePosition();
        prepareHands();
        if (IKManager) IKManager->setIKWeaponState(true, info, true, currentWeaponName);
    } else {
        currentWeaponSystem->enableHUD(false);
        if (IKManager) IKManager->setIKWeaponState(false, info, false, currentWeaponName);
        if (weapon.carrying) info->useQuickDrawKeepWeapon ? weapon.placeWeaponDirectlyOnDrawHand(false) : weapon.drawOrKeepWeaponThirdPerson(false);
    }
    enableOrDisableWeaponCursor(state);
}
void playerWeaponsManager::drawOrKeepWeaponFirstPerson(bool state) {
    if (state && !weaponsModeActive) return;
    if (state) enableOrDisableWeaponsCamera(true);
    lockCursorAgain();
    if (!state) {
        leaveAim();
        if (IKManager) IKManager->setUsingWeaponsState(false);
    }
    setCarried(state);
    enableOrDisableWeaponsHUD(state);
    if (!usingDualWeapon) getCurrentWeapon();
    if (state) {
        updateWeaponHUDInfo();
        updateAmmo();
        if (playerCameraManager && playerCameraManager->usingZoomOn) changeWeaponsCameraFov(true, playerCameraManager->getMainCameraCurrentFov(), currentIKWeapon->aimFovSpeed);
    }
    currentIKWeapon->drawOrKeepWeaponFirstPerson(state);
    enableOrDisableWeaponCursor(state);
    currentWeaponSystem->enableHUD(state);
}

// At once

void playerWeaponsManager::quickDrawWeaponThirdPersonAction() {
    if (playerManager && !playerManager->canCrouchWhenUsingWeaponsOnThirdPerson && !standUpForWeapon()) return;
    if (playerCameraManager) playerCameraManager->setOriginalRotationSpeed();
    if (!usingDualWeapon) getCurrentWeapon();
    currentWeaponSystem->setPauseDrawKeepWeaponSound();
    setCarried(true);
    enableOrDisableWeaponsHUD(true);
    updateWeaponHUDInfo();
    updateAmmo();
    currentIKWeapon->quickDrawWeaponThirdPersonAction();
    prepareHands();
    if (IKManager) IKManager->quickDrawWeaponState(currentIKWeapon->thirdPersonWeaponInfo);
    currentIKWeapon->stayOffForAct();
    checkShowWeaponSlotsParentWhenWeaponSelected(leading()->getWeaponSystemKeyNumber());
}
void playerWeaponsManager::quickKeepWeaponThirdPersonAction() {
    leaveAim();
    currentWeaponSystem->setPauseDrawKeepWeaponSound();
    setCarried(false);
    enableOrDisableWeaponsHUD(false);
    currentWeaponSystem->enableHUD(false);
    currentIKWeapon->quickKeepWeaponThirdPersonAction();
    if (IKManager) IKManager->stopIKWeaponsActions();
    enableOrDisableWeaponCursor(false);
    if (playerCameraManager) playerCameraManager->setOriginalRotationSpeed();
}
void playerWeaponsManager::disableCurrentWeapon() {
    if (!isUsingWeapons() || !currentIKWeapon) return;
    leaveAim();
    const bool first = std::exchange(carryingWeaponInFirstPerson, false);
    carryingWeaponInThirdPerson = false;
    forEachCurrent([&](IKWeaponSystem& weapon) {
        weapon.weaponSystemManager->setPauseDrawKeepWeaponSound();
        weapon.weaponSystemManager->setWeaponCarryState(false, false);
        weapon.weaponSystemManager->enableHUD(false);
        first ? weapon.quickKeepWeaponFirstPerson() : weapon.quickKeepWeaponThirdPerson();
    });
    if (IKManager && !first) IKManager->stopIKWeaponsActions();
    enableOrDisableWeaponsHUD(false);
    enableOrDisableWeaponCursor(false);
    if (playerCameraManager) playerCameraManager->setOriginalRotationSpeed();
    if (usingDualWeapon) endPair();
}

// The hands are needed elsewhere

void playerWeaponsManager::checkIfDisableCurrentWeapon() {
    changeEndsHolstered = changingWeapon;
    if (!isUsingWeapons()) return;
    usingDualWeaponsPreviously = usingDualWeapon;
    disableCurrentWeapon();
}
void playerWeaponsManager::checkIfKeepSingleOrDualWeapon() {
    changeEndsHolstered = changingWeapon;
    if (changingWeapon) return;                         // it puts the old one away
    if (!isPlayerCarringWeapon()) return checkIfDisableCurrentWeapon();
    usingDualWeaponsPreviously = usingDualWeapon;
    usingDualWeapon ? keepDualWeapons() : drawOrKeepWeapon(false);
}
void playerWeaponsManager::checkIfDrawSingleOrDualWeapon() {
    changeEndsHolstered = false;
    if (isUsingWeapons() || changingWeapon) return;     // he has helped himself
    if (std::exchange(usingDualWeaponsPreviously, false)) drawDualWeapons();
    else if (currentIKWeapon && currentIKWeapon->currentWeapon) drawOrKeepWeapon(true);
}
void playerWeaponsManager::setDeadState(bool state) {
    playerIsDead = state;
    updateCanMoveValue();
    if (state) {
        stopAllRoutinesOnDeath();
        leaveAim();
        lockCursorAgain();
        cancelWeaponAttachmentEditor(true);
        dropWeaponWhenPlayerDies();
    } else if (anyWeaponAvailable) {
        getCurrentWeaponRotation(currentIKWeapon);
        extraRotation = 0;
    }
}

// The hand is there

void playerWeaponsManager::weaponReadyToMove() { if (currentIKWeapon) currentIKWeapon->drawOrKeepWeaponThirdPerson(carryingWeaponInThirdPerson); }
void playerWeaponsManager::weaponReadyToMoveDirectlyOnDrawHand() { if (currentIKWeapon) currentIKWeapon->placeWeaponDirectlyOnDrawHand(carryingWeaponInThirdPerson); }
void playerWeaponsManager::grabWeaponWithNoDrawHand() {
    if (IKManager && currentIKWeapon && carryingWeaponInThirdPerson) IKManager->setIKWeaponState(true, currentIKWeapon->thirdPersonWeaponInfo, false, currentWeaponName);
}

// In one hand

void playerWeaponsManager::inputSetCurrentWeaponAsOneOrTwoHandsWield() {
    if (!generalWeaponsInputActive || !canUseCarriedWeaponsInput() || usingDualWeapon || !isThirdPersonView || isAimingWeapons() || currentIKWeapon->moving || currentIKWeapon->isReloadingWeapon()) return;
    currentIKWeapon->usingWeaponAsOneHandWield ? setCurrentWeaponAsTwoHandsWield() : setCurrentWeaponAsOneHandWield();
}
void playerWeaponsManager::setCurrentWeaponAsOneHandWield() {
    if (!currentIKWeapon->fitsHand(true) && !currentIKWeapon->fitsHand(false)) return;       // it takes two
    currentIKWeapon->setUsingDualWeaponState(true);
    currentIKWeapon->setCurrentWeaponAsOneHandWield();
    getCurrentWeaponRotation(currentIKWeapon);
}
void playerWeaponsManager::setCurrentWeaponAsTwoHandsWield() {
    currentIKWeapon->setUsingDualWeaponState(false);
    currentIKWeapon->setCurrentWeaponAsTwoHandsWield();
    getCurrentWeaponRotation(currentIKWeapon);
}
