// From one weapon to another: the old one is put away, then the chosen one comes up.
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "core/gameManager.h"
#include "platform/graphics/camera.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

void playerWeaponsManager::internals::setWeaponChange(changeKind next, bool skipsHolster) {
    manager.changingWeapon = next != changeKind::none;
    manager.changingDualWeapon = next == changeKind::toPair;
    manager.changingSingleWeapon = next == changeKind::fromPair;
    manager.keepingWeapon = skipsHolster;
}

bool playerWeaponsManager::isReadyToChange() {
    const bool isPaused = gameSystemManager && gameSystemManager->gamePaused, hasJustReloaded = now() <= lastTimeReload + 0.5f;
    if (!generalWeaponsInputActive || isPaused) return false;
    if (reloadingWithAnimationActive || weaponsAreMoving() || hasJustReloaded) return false;
    return currentIKWeapon && !currentIKWeapon->isBeingDrawnOrKept() && !currentIKWeapon->isReloadingWeapon();
}

void playerWeaponsManager::internals::changeToChosen() {
    clearInputBuffer();  // meant for another one
    if (manager.usingDualWeapon) return manager.changeSingleWeapon(manager.weaponsList[manager.choosedWeapon]->getWeaponSystemName());
    manager.usingQuickDrawWeapon = manager.isThirdPersonView && manager.useQuickDrawWeapon && manager.isUsingWeapons();
    if (manager.usingQuickDrawWeapon) manager.quicChangeWeaponThirdPersonAction();
    else if (manager.isUsingWeapons()) setWeaponChange(changeKind::singleToSingle, false);
    else if (!manager.changingWeapon) manager.weaponChanged();  // else the change under way brings it up
}

/// Whoever loses the weapon he was changing to keeps the old one, or takes another.
void playerWeaponsManager::internals::redirectWeaponChange() {
    if (manager.currentIKWeapon && manager.currentIKWeapon->weaponEnabled) manager.setWeaponByElement(manager.currentIKWeapon);
    else replaceLostWeapon(manager.choosedWeapon, true);
}

void playerWeaponsManager::internals::replaceLostWeapon(int lostIndex, bool drawsNext) {
    setWeaponChange(changeKind::none, false);
    if (!manager.setNextWeaponAvailableToIndex(lostIndex)) return;
    IKWeaponSystem& next = *manager.weaponsList[manager.choosedWeapon];
    if (!drawsNext) manager.weaponChanged();
    else if (next.weaponConfiguredAsDualWeapon) changeToPairOf(next);
    else setWeaponChange(changeKind::singleToSingle, true);
}

/// The camera is on its way into the head: a weapon before it would hang in the air, as large as he is.
static bool isCameraEnteringHead(const ref<playerCamera>& cameraRig) {
    const auto eye = cameraRig ? cameraRig->getMainCamera() : nullptr;
    return eye && cameraRig->getPivotCameraTransform()
            && distance(eye->object().transform.position(), cameraRig->getPivotCameraTransform()->position()) > 0.2f;
}

void playerWeaponsManager::internals::continueWeaponChange() {
    if (!manager.changingWeapon) return;
    if (!std::exchange(manager.keepingWeapon, true)) {
        if (manager.isUsingWeapons()) manager.drawOrKeepWeapon(false);
        lastWeaponMotionTime.setToNow();
    }
    const auto isMoving = [](const ref<IKWeaponSystem>& weapon) { return weapon && weapon->moving; };
    const bool previousPairMoves = isMoving(manager.previousRightIKWeapon) || isMoving(manager.previousLeftIKWeapon);
    if (manager.currentWeaponIsMoving() || isMoving(manager.currentIKWeapon) || isMoving(manager.previousSingleIKWeapon)
            || previousPairMoves) {
        lastWeaponMotionTime.setToNow();
        return;
    }
    const bool areHandsOnWeapon = manager.IKManager && manager.IKManager->usingWeapons;
    if (!lastWeaponMotionTime.hasElapsed(1)
            && (manager.isThirdPersonView ? areHandsOnWeapon : isCameraEnteringHead(manager.playerCameraManager)))
        return;  // a second at most: some never get free

    for (const auto& weapon :
            {manager.currentRightIKWeapon, manager.currentLeftIkWeapon, manager.currentIKWeapon, manager.previousRightIKWeapon})
        if (weapon) weapon->disablingDualWeapon = false;
    const bool toPair = manager.changingDualWeapon, fromPair = manager.changingSingleWeapon;
    manager.weaponChanged();
    setWeaponChange(changeKind::none, false);
    manager.carryingSingleWeaponPreviously = manager.carryingDualWeaponsPreviously = false;
    if (fromPair) {
        manager.currentRightIKWeapon = manager.currentLeftIkWeapon = nullptr;
        manager.currentRightWeaponSystem = manager.currentLeftWeaponSystem = nullptr;
    }
    const bool staysHolstered = std::exchange(holstersAfterChange, false);
    if (toPair) manager.setWeaponByElement(manager.currentRightIKWeapon);
    if (manager.playerIsDead || staysHolstered) return;
    if (toPair) manager.drawDualWeapons();
    else manager.drawOrKeepWeapon(true);
}

// The chosen one becomes the current one

void playerWeaponsManager::weaponChanged() {
    if (choosedWeapon < 0 || choosedWeapon >= static_cast<int>(weaponsList.size())) return;
    const ref<IKWeaponSystem> chosen = weaponsList[choosedWeapon];
    inner->isPairSelected() ? getCurrentWeapon() : setWeaponByElement(chosen);
    updateWeaponHUDInfo();
    updateAmmo();
    getCurrentWeaponRotation(chosen);
}

void playerWeaponsManager::internals::deselectCurrentWeapon() {
    if (manager.currentIKWeapon) manager.currentIKWeapon->setCurrentWeaponState(false);
}

void playerWeaponsManager::getCurrentWeapon() {
    for (const auto& weapon : weaponsList) {
        if (inner->isPairSelected()) {
            const std::string weaponName = weapon->getWeaponSystemName();
            if (weaponName == currentRighWeaponName) {
                currentRightIKWeapon = weapon, currentRightWeaponSystem = weapon->weaponSystemManager;
                if (!weapon->checkAttachmentsHUD()) setRightWeaponAttachmentPanelState(false);
            }
            if (weaponName == currentLeftWeaponName) {
                currentLeftIkWeapon = weapon, currentLeftWeaponSystem = weapon->weaponSystemManager;
                if (!weapon->checkAttachmentsHUD()) setLeftWeaponAttachmentPanelState(false);
            }
        } else if (weapon->currentWeapon) {
            currentIKWeapon = weapon;
            currentWeaponSystem = weapon->weaponSystemManager;
            currentWeaponName = weapon->getWeaponSystemName();
            if (!weapon->checkAttachmentsHUD()) setAttachmentPanelState(false);
        }
    }
    checkIfCurrentIkWeaponNotNull();
}

void playerWeaponsManager::getCurrentWeaponRotation(ref<IKWeaponSystem> weapon) {
    if (!weapon) return;
    if (currentWeaponSceneObject && currentWeaponSceneObject != &weapon->object()) currentWeaponSceneObject->transform.setLocalRotation({});
    currentWeaponSceneObject = &weapon->object();
    targetRotation = inner->isPairSelected() || weapon->usingWeaponAsOneHandWield ? 0 : weapon->extraRotation;
}

void playerWeaponsManager::setFirstWeaponWithLowerKeyNumber() {
    int lowest = 10000;
    for (const auto& weapon : weaponsList)
        if (weapon->weaponEnabled) lowest = std::min(lowest, weapon->getWeaponSystemKeyNumber());
    for (std::size_t i = 0; i < weaponsList.size(); ++i) {
        const bool isLowest = weaponsList[i]->weaponEnabled && weaponsList[i]->getWeaponSystemKeyNumber() == lowest;
        weaponsList[i]->setCurrentWeaponState(isLowest);
        if (isLowest) choosedWeapon = static_cast<int>(i);
    }
}

bool playerWeaponsManager::checkAndSetWeaponsAvailable() {
    const bool loadsFromSave = loadCurrentPlayerWeaponsFromSaveFile && gameSystemManager && gameSystemManager->loadEnabled;
    for (std::size_t i = 0; i < weaponsList.size(); ++i) {
        IKWeaponSystem& weapon = *weaponsList[i];
        if (!(weapon.weaponEnabled ? !loadsFromSave || weapon.currentWeapon : weapon.currentWeapon && loadCurrentPlayerWeaponsFromSaveFile))
            continue;
        weapon.setCurrentWeaponState(true);
        choosedWeapon = static_cast<int>(i);
        return true;
    }
    return false;
}

void playerWeaponsManager::stopAllRoutinesOnDeath() {
    stopShowObjectMessageRoutine();
    inner->cameraFovRoutine.stop();
    inner->disableWeaponHUDRoutine.stop();
    inner->changeExtraRotation.stop();
    inner->releaseTriggers();
}
