// Into the hands and back. In third person a hand goes first; the rig moves the weapon when it is there.
#include "abilities/powers/magicSpellActionSystem.h"
#include "abilities/powers/otherPowers.h"
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

/// Not with blades: the same key draws them.
static bool hasFistsUp(const sceneObject& character) {
    const auto fists = character.get<closeCombatSystem>();
    const auto blades = character.get<meleeWeaponsGrabbedManager>();
    return fists && fists->currentPlayerMode && !(blades && blades->meleeWeaponsGrabbedManagerActive);
}

/// Powers and spells make way for a weapon.
static void swapPowersForWeapons(const sceneObject& character) {
    const auto modes = character.get<playerStatesManager>();
    const auto powers = character.get<otherPowers>();
    const auto spells = character.get<magicSpellActionSystem>();
    const bool usesPowers = (powers && powers->isPowersModeActive()) || (spells && spells->magicSystemActive);
    if (!usesPowers || !modes) return;
    if (powers && powers->checkToKeepPowersAfterAimingPowerFromShooting) powers->disableFreeFireModeAfterStopFiring();
    modes->setPlayerModeByName("Weapons");
}

void playerWeaponsManager::inputDrawWeapon() {
    if (generalWeaponsInputActive && anyWeaponAvailable && !playerIsBusy()) swapPowersForWeapons(object());
    const bool lowersFists = !weaponsModeActive && anyWeaponAvailable && !playerIsBusy() && hasFistsUp(object());
    if (generalWeaponsInputActive && lowersFists) setWeaponsModeActive(true);
    if (generalWeaponsInputActive && lowersFists && !canMove) drawCurrentWeaponWhenItIsReady(true);  // the blow still holds him
    if (!generalWeaponsInputActive || !canUseWeaponsInput()) return;
    if (usingDualWeapon || currentIKWeapon->isBeingDrawnOrKept() || weaponsAreMoving()) return;
    if (currentIKWeapon->weaponConfiguredAsDualWeapon) inner->changeToPairOf(*currentIKWeapon);
    else drawOrKeepWeaponInput();
    disableFreeFireModeState();
    drawWhenItIsReady = keepWhenItIsReady = false;
}

void playerWeaponsManager::drawWeaponAIInput() {
    if (!inner->isCarriedInThisView()) drawOrKeepWeapon(true);
}

void playerWeaponsManager::keepWeaponAIInput() {
    if (inner->isCarriedInThisView()) drawOrKeepWeapon(false);
}

void playerWeaponsManager::drawCurrentWeaponWhenItIsReady(bool isRequested) {
    if (!isUsingWeapons()) drawWhenItIsReady = isRequested;
}

void playerWeaponsManager::keepCurrentWeaponWhenItIsReady(bool isRequested) {
    if (isUsingWeapons()) keepWhenItIsReady = isRequested;
}

// `drawOrHolster` is the usual way in and out, by the motions or at once

void playerWeaponsManager::drawOrKeepWeapon(bool state) {
    if (currentIKWeapon) isThirdPersonView ? drawOrKeepWeaponThirdPerson(state) : drawOrKeepWeaponFirstPerson(state);
}

void playerWeaponsManager::drawOrKeepWeaponThirdPerson(bool state) {
    if (!state || weaponsModeActive)
        inner->drawOrHolster(state, useQuickDrawWeapon || (usingDualWeapon && currentIKWeapon->isQuickDrawKeepDualWeaponActive()));
}

void playerWeaponsManager::drawOrKeepWeaponFirstPerson(bool state) {
    if (!state || weaponsModeActive) inner->drawOrHolster(state, false);
}

void playerWeaponsManager::quickDrawWeaponThirdPersonAction() { inner->drawOrHolster(true, true); }

void playerWeaponsManager::quickKeepWeaponThirdPersonAction() { inner->drawOrHolster(false, true); }

void playerWeaponsManager::internals::drawOrHolster(bool draws, bool atOnce) {
    manager.lockCursorAgain();
    const bool mustStand =
            manager.isThirdPersonView && manager.playerManager && !manager.playerManager->canCrouchWhenUsingWeaponsOnThirdPerson;
    if (draws && mustStand) {
        manager.playerManager->setCrouchState(false);
        if (manager.playerManager->crouching) return;
    }
    if (draws && manager.carryingPhysicalObject) freeHands();
    if (!draws) stopAiming();
    else if (!manager.usingDualWeapon) manager.getCurrentWeapon();
    if (atOnce) manager.currentWeaponSystem->setPauseDrawKeepWeaponSound();
    setCarried(draws);
    if (isCarriedInThisView() != draws) return;  // an event of the weapon has reversed it
    manager.enableOrDisableWeaponsHUD(draws);
    manager.currentWeaponSystem->enableHUD(draws && !manager.isThirdPersonView);
    if (draws) {
        manager.updateWeaponHUDInfo();
        manager.updateAmmo();
    }
    if (!manager.isThirdPersonView) drawOrHolsterFirstPerson(draws);
    else atOnce ? drawOrHolsterAtOnce(draws) : drawOrHolsterAnimated(draws);
    manager.enableOrDisableWeaponCursor(draws);
    if (draws) {
        manager.setWeaponRemainAmmoFromInventory(manager.currentWeaponSystem);
        manager.checkShowWeaponSlotsParentWhenWeaponSelected(mainHandWeapon()->getWeaponSystemKeyNumber());
        manager.updateCurrentChoosedDualWeaponIndex();
        manager.checkToUpdateInventoryWeaponAmmoText();
    }
    manager.lastTimeFired = manager.lastTimeWeaponUsed = manager.lastTimeDrawWeapon = now();
}

/// A blade goes on the back of who can draw it again.
void playerWeaponsManager::internals::freeHands() {
    const ref<grabObjects> hands = manager.grabObjectsManager;
    if (!hands) return;
    hands->checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
    hands->checkIfDropObject(hands->getGrabbedObject());
}

void playerWeaponsManager::internals::drawOrHolsterFirstPerson(bool draws) {
    if (draws) {
        manager.enableOrDisableWeaponsCamera(true);
        const auto& cameraRig = manager.playerCameraManager;
        if (cameraRig && cameraRig->usingZoomOn)
            manager.changeWeaponsCameraFov(true, cameraRig->getMainCameraCurrentFov(), manager.currentIKWeapon->aimFovSpeed);
    } else if (manager.IKManager) manager.IKManager->setUsingWeaponsState(false);
    manager.currentIKWeapon->drawOrKeepWeaponFirstPerson(draws);
}

void playerWeaponsManager::internals::drawOrHolsterAnimated(bool draws) {
    IKWeaponSystem& weapon = *manager.currentIKWeapon;
    const shared<IKWeaponInfo> info = weapon.thirdPersonWeaponInfo;
    if (draws) {
        weapon.checkWeaponSidePosition();
        updateDualWeaponIK();
    }
    if (manager.IKManager) manager.IKManager->setIKWeaponState(draws, info, draws, manager.currentWeaponName);
    if (!draws && weapon.carrying)
        info->useQuickDrawKeepWeapon ? weapon.placeWeaponDirectlyOnDrawHand(false) : weapon.drawOrKeepWeaponThirdPerson(false);
}

void playerWeaponsManager::internals::drawOrHolsterAtOnce(bool draws) {
    IKWeaponSystem& weapon = *manager.currentIKWeapon;
    draws ? weapon.quickDrawWeaponThirdPersonAction() : weapon.quickKeepWeaponThirdPersonAction();
    if (draws) updateDualWeaponIK();
    if (manager.IKManager)
        draws ? manager.IKManager->quickDrawWeaponState(weapon.thirdPersonWeaponInfo) : manager.IKManager->stopIKWeaponsActions();
    if (draws) weapon.releaseHandsForAction();
    if (manager.playerCameraManager) manager.playerCameraManager->setOriginalRotationSpeed();
}

void playerWeaponsManager::internals::setCarried(bool state) {
    if (state) nextShotDrawsWeapon = false;
    manager.carryingWeaponInThirdPerson = state && manager.isThirdPersonView;
    manager.carryingWeaponInFirstPerson = state && !manager.isThirdPersonView;
    if (manager.currentWeaponSystem)
        manager.currentWeaponSystem->setWeaponCarryState(manager.carryingWeaponInThirdPerson, manager.carryingWeaponInFirstPerson);
}

/// The hands may have held a pair until now.
void playerWeaponsManager::internals::updateDualWeaponIK() {
    if (const auto& ikSystem = manager.IKManager)
        manager.usingDualWeapon ? ikSystem->setUsingDualWeaponState(true) : ikSystem->disableUsingDualWeaponState();
}

// Put away at once

void playerWeaponsManager::disableCurrentWeapon() {
    if (!isUsingWeapons() || !currentIKWeapon) return;
    inner->forceHolster(carryingWeaponInFirstPerson);
    if (usingDualWeapon) inner->stopUsingPair();
}

void playerWeaponsManager::internals::forceHolster(bool wasFirstPerson) {
    manager.lockCursorAgain();  // its key needs a weapon in hand
    stopAiming();
    manager.carryingWeaponInThirdPerson = manager.carryingWeaponInFirstPerson = false;
    forEachCurrentWeapon([&](IKWeaponSystem& weapon) {
        weapon.weaponSystemManager->setPauseDrawKeepWeaponSound();
        weapon.weaponSystemManager->setWeaponCarryState(false, false);
        weapon.weaponSystemManager->enableHUD(false);
        wasFirstPerson ? weapon.quickKeepWeaponFirstPerson() : weapon.quickKeepWeaponThirdPerson();
    });
    if (manager.IKManager && !wasFirstPerson) manager.IKManager->stopIKWeaponsActions();
    manager.enableOrDisableWeaponsHUD(false);
    manager.enableOrDisableWeaponCursor(false);
    if (manager.playerCameraManager) manager.playerCameraManager->setOriginalRotationSpeed();
}

// The hands are needed elsewhere

void playerWeaponsManager::internals::requestHolsterAfterChange() {
    holstersAfterChange = manager.changingWeapon;
    if (holstersAfterChange) labelTouchButtonsForBareHands();
}

void playerWeaponsManager::checkIfDisableCurrentWeapon() {
    inner->requestHolsterAfterChange();
    disableCurrentWeapon();
}

void playerWeaponsManager::checkIfKeepSingleOrDualWeapon() {
    inner->requestHolsterAfterChange();
    if (changingWeapon) return;  // it puts the old one away
    if (!isPlayerCarringWeapon()) return checkIfDisableCurrentWeapon();
    usingDualWeapon ? keepDualWeapons() : drawOrKeepWeapon(false);
}

void playerWeaponsManager::checkIfDrawSingleOrDualWeapon() {
    inner->holstersAfterChange = false;
    if (isUsingWeapons() || changingWeapon) return;  // he has helped himself
    if (!currentIKWeapon || !currentIKWeapon->currentWeapon) return;
    currentIKWeapon->weaponConfiguredAsDualWeapon ? inner->changeToPairOf(*currentIKWeapon) : drawOrKeepWeapon(true);
}

void playerWeaponsManager::setDeadState(bool state) {
    playerIsDead = state;
    updateCanMoveValue();
    if (state) {
        stopAllRoutinesOnDeath();
        inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->stopReloadRoutine(); });
        inner->stopAiming();
        lockCursorAgain();
        cancelWeaponAttachmentEditor(true);
        dropWeaponWhenPlayerDies();
    } else if (anyWeaponAvailable) {
        getCurrentWeaponRotation(currentIKWeapon);
        extraRotation = 0;
    }
}

// The hand is there

void playerWeaponsManager::weaponReadyToMove() {
    if (currentIKWeapon) currentIKWeapon->drawOrKeepWeaponThirdPerson(carryingWeaponInThirdPerson);
}

void playerWeaponsManager::weaponReadyToMoveDirectlyOnDrawHand() {
    if (currentIKWeapon) currentIKWeapon->placeWeaponDirectlyOnDrawHand(carryingWeaponInThirdPerson);
}

void playerWeaponsManager::grabWeaponWithNoDrawHand() {
    if (IKManager && currentIKWeapon && carryingWeaponInThirdPerson)
        IKManager->setIKWeaponState(true, currentIKWeapon->thirdPersonWeaponInfo, false, currentWeaponName);
}

// In one hand

void playerWeaponsManager::inputSetCurrentWeaponAsOneOrTwoHandsWield() {
    if (!generalWeaponsInputActive || !canUseCarriedWeaponsInput() || usingDualWeapon || !isThirdPersonView) return;
    if (isAimingWeapons() || currentIKWeapon->moving || currentIKWeapon->isReloadingWeapon()) return;
    currentIKWeapon->usingWeaponAsOneHandWield ? setCurrentWeaponAsTwoHandsWield() : setCurrentWeaponAsOneHandWield();
}

void playerWeaponsManager::setCurrentWeaponAsOneHandWield() {
    if (!currentIKWeapon->canBeHeldIn(currentIKWeapon->drawsWithRightHand())) return;  // it takes two
    currentIKWeapon->setUsingDualWeaponState(true);
    currentIKWeapon->setCurrentWeaponAsOneHandWield();
    getCurrentWeaponRotation(currentIKWeapon);
}

void playerWeaponsManager::setCurrentWeaponAsTwoHandsWield() {
    currentIKWeapon->setUsingDualWeaponState(false);
    currentIKWeapon->setCurrentWeaponAsTwoHandsWield();
    getCurrentWeaponRotation(currentIKWeapon);
}

void playerWeaponsManager::drawOrKeepWeaponInput() { drawOrKeepWeapon(!inner->isCarriedInThisView()); }
