// Into the hands and back. In third person a hand goes first; the rig moves the weapon when it is there.
#include "abilities/powers/magicSpellActionSystem.h"
#include "abilities/powers/otherPowers.h"
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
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
/// Powers and spells leave the hands for it.
static void endPowers(const sceneObject& who) {
    const auto modes = who.get<playerStatesManager>();
    const auto powers = who.get<otherPowers>();
    const auto spells = who.get<magicSpellActionSystem>();
    const bool usesThem = (powers && powers->isPowersModeActive()) || (spells && spells->magicSystemActive);
    if (!usesThem || !modes) return;
    if (powers && powers->checkToKeepPowersAfterAimingPowerFromShooting) powers->disableFreeFireModeAfterStopFiring();
    modes->setPlayerModeByName("Weapons");
}
void playerWeaponsManager::inputDrawWeapon() {
    if (generalWeaponsInputActive && anyWeaponAvailable && !playerIsBusy()) endPowers(object());
    const bool lowersFists = !weaponsModeActive && anyWeaponAvailable && !playerIsBusy() && hasFistsUpForNoBlade(object());
    if (generalWeaponsInputActive && lowersFists) setWeaponsModeActive(true);
    if (!generalWeaponsInputActive || !canUseWeaponsInput()) return;
    if (usingDualWeapon || currentIKWeapon->moving || weaponsAreMoving()) return;
    if (currentIKWeapon->weaponConfiguredAsDualWeapon) changeToPairOf(*currentIKWeapon);
    else drawOrKeepWeaponInput();
    disableFreeFireModeState();
    drawWhenItIsReady = keepWhenItIsReady = false;
}
void playerWeaponsManager::drawWeaponAIInput() { if (!isCarriedInThisView()) drawOrKeepWeapon(true); }
void playerWeaponsManager::keepWeaponAIInput() { if (isCarriedInThisView()) drawOrKeepWeapon(false); }
void playerWeaponsManager::drawCurrentWeaponWhenItIsReady(bool state) { if (!isUsingWeapons()) drawWhenItIsReady = state; }
void playerWeaponsManager::keepCurrentWeaponWhenItIsReady(bool state) { if (isUsingWeapons()) keepWhenItIsReady = state; }

// All that is drawn or put away goes through `moveInHand`, by the motions or at once

void playerWeaponsManager::drawOrKeepWeapon(bool state) {
    if (currentIKWeapon) isThirdPersonView ? drawOrKeepWeaponThirdPerson(state) : drawOrKeepWeaponFirstPerson(state);
}
void playerWeaponsManager::drawOrKeepWeaponThirdPerson(bool state) {
    if (!state || weaponsModeActive) moveInHand(state, useQuickDrawWeapon || (usingDualWeapon && currentIKWeapon->isQuickDrawKeepDualWeaponActive()));
}
void playerWeaponsManager::drawOrKeepWeaponFirstPerson(bool state) { if (!state || weaponsModeActive) moveInHand(state, false); }
void playerWeaponsManager::quickDrawWeaponThirdPersonAction() { moveInHand(true, true); }
void playerWeaponsManager::quickKeepWeaponThirdPersonAction() { moveInHand(false, true); }

void playerWeaponsManager::moveInHand(bool draws, bool atOnce) {
    lockCursorAgain();
    const bool mustStand = isThirdPersonView && playerManager && !playerManager->canCrouchWhenUsingWeaponsOnThirdPerson;
    if (draws && mustStand && !standUpForWeapon()) return;
    if (!draws) leaveAim();
    else if (!usingDualWeapon) getCurrentWeapon();
    if (atOnce) currentWeaponSystem->setPauseDrawKeepWeaponSound();
    setCarried(draws);
    if (isCarriedInThisView() != draws) return;         // what the weapon calls then has turned it round
    enableOrDisableWeaponsHUD(draws);
    currentWeaponSystem->enableHUD(draws && !isThirdPersonView);
    if (draws) {
        updateWeaponHUDInfo();
        updateAmmo();
    }
    if (!isThirdPersonView) moveBeforeCamera(draws);
    else atOnce ? placeInHands(draws) : moveByHands(draws);
    enableOrDisableWeaponCursor(draws);
    if (draws) {
        setWeaponRemainAmmoFromInventory(currentWeaponSystem);
        checkShowWeaponSlotsParentWhenWeaponSelected(leading()->getWeaponSystemKeyNumber());
        updateCurrentChoosedDualWeaponIndex();
        checkToUpdateInventoryWeaponAmmoText();
    }
    lastTimeFired = lastTimeWeaponUsed = lastTimeDrawWeapon = now();
}
void playerWeaponsManager::moveBeforeCamera(bool draws) {
    if (draws) {
        enableOrDisableWeaponsCamera(true);
        if (playerCameraManager && playerCameraManager->usingZoomOn) changeWeaponsCameraFov(true, playerCameraManager->getMainCameraCurrentFov(), currentIKWeapon->aimFovSpeed);
    } else if (IKManager) IKManager->setUsingWeaponsState(false);
    currentIKWeapon->drawOrKeepWeaponFirstPerson(draws);
}
void playerWeaponsManager::moveByHands(bool draws) {
    IKWeaponSystem& weapon = *currentIKWeapon;
    const std::shared_ptr<IKWeaponInfo> info = weapon.thirdPersonWeaponInfo;
    if (draws) {
        weapon.checkWeaponSidePosition();
        prepareHands();
    }
    if (IKManager) IKManager->setIKWeaponState(draws, info, draws, currentWeaponName);
    if (!draws && weapon.carrying) info->useQuickDrawKeepWeapon ? weapon.placeWeaponDirectlyOnDrawHand(false) : weapon.drawOrKeepWeaponThirdPerson(false);
}
void playerWeaponsManager::placeInHands(bool draws) {
    IKWeaponSystem& weapon = *currentIKWeapon;
    draws ? weapon.quickDrawWeaponThirdPersonAction() : weapon.quickKeepWeaponThirdPersonAction();
    if (draws) prepareHands();
    if (IKManager) draws ? IKManager->quickDrawWeaponState(weapon.thirdPersonWeaponInfo) : IKManager->stopIKWeaponsActions();
    if (draws) weapon.stayOffForAct();
    if (playerCameraManager) playerCameraManager->setOriginalRotationSpeed();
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

// All of it at once

void playerWeaponsManager::disableCurrentWeapon() {
    if (!isUsingWeapons() || !currentIKWeapon) return;
    emptyHands(carryingWeaponInFirstPerson);
    if (usingDualWeapon) endPair();
}
void playerWeaponsManager::emptyHands(bool wasFirstPerson) {
    lockCursorAgain();                                  // the key for it asks for a weapon
    leaveAim();
    carryingWeaponInThirdPerson = carryingWeaponInFirstPerson = false;
    forEachCurrent([&](IKWeaponSystem& weapon) {
        weapon.weaponSystemManager->setPauseDrawKeepWeaponSound();
        weapon.weaponSystemManager->setWeaponCarryState(false, false);
        weapon.weaponSystemManager->enableHUD(false);
        wasFirstPerson ? weapon.quickKeepWeaponFirstPerson() : weapon.quickKeepWeaponThirdPerson();
    });
    if (IKManager && !wasFirstPerson) IKManager->stopIKWeaponsActions();
    enableOrDisableWeaponsHUD(false);
    enableOrDisableWeaponCursor(false);
    if (playerCameraManager) playerCameraManager->setOriginalRotationSpeed();
}

// The hands are needed elsewhere

void playerWeaponsManager::checkIfDisableCurrentWeapon() {
    changeEndsHolstered = changingWeapon;
    disableCurrentWeapon();
}
void playerWeaponsManager::checkIfKeepSingleOrDualWeapon() {
    changeEndsHolstered = changingWeapon;
    if (changingWeapon) return;                         // it puts the old one away
    if (!isPlayerCarringWeapon()) return checkIfDisableCurrentWeapon();
    usingDualWeapon ? keepDualWeapons() : drawOrKeepWeapon(false);
}
void playerWeaponsManager::checkIfDrawSingleOrDualWeapon() {
    changeEndsHolstered = false;
    if (isUsingWeapons() || changingWeapon) return;     // he has helped himself
    if (!currentIKWeapon || !currentIKWeapon->currentWeapon) return;
    currentIKWeapon->weaponConfiguredAsDualWeapon ? changeToPairOf(*currentIKWeapon) : drawOrKeepWeapon(true);
}
void playerWeaponsManager::setDeadState(bool state) {
    playerIsDead = state;
    updateCanMoveValue();
    if (state) {
        stopAllRoutinesOnDeath();
        forEachCurrent([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->stopReloadRoutine(); });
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
    if (!generalWeaponsInputActive || !canUseCarriedWeaponsInput() || usingDualWeapon || !isThirdPersonView) return;
    if (isAimingWeapons() || currentIKWeapon->moving || currentIKWeapon->isReloadingWeapon()) return;
    currentIKWeapon->usingWeaponAsOneHandWield ? setCurrentWeaponAsTwoHandsWield() : setCurrentWeaponAsOneHandWield();
}
void playerWeaponsManager::setCurrentWeaponAsOneHandWield() {
    if (!currentIKWeapon->fitsHand(currentIKWeapon->drawsWithRightHand())) return;           // it takes two
    currentIKWeapon->setUsingDualWeaponState(true);
    currentIKWeapon->setCurrentWeaponAsOneHandWield();
    getCurrentWeaponRotation(currentIKWeapon);
}
void playerWeaponsManager::setCurrentWeaponAsTwoHandsWield() {
    currentIKWeapon->setUsingDualWeaponState(false);
    currentIKWeapon->setCurrentWeaponAsTwoHandsWield();
    getCurrentWeaponRotation(currentIKWeapon);
}
