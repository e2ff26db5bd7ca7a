// From one weapon to another: the old one is put away, then the chosen one comes up.
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "core/gameManager.h"
#include "platform/graphics/camera.h"
#include "platform/scene/sceneObject.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerWeaponsManager::setChange(changes next, bool keeping) {
    changingWeapon = next != changes::none;
    changingDualWeapon = next == changes::toPair;
    changingSingleWeapon = next == changes::fromPair;
    keepingWeapon = keeping;
}
bool playerWeaponsManager::isReadyToChange() {
    const bool isPaused = gameSystemManager && gameSystemManager->gamePaused, hasJustReloaded = now() <= lastTimeReload + 0.5f;
    if (isPaused || reloadingWithAnimationActive || weaponsAreMoving() || hasJustReloaded) return false;
    return currentIKWeapon && !currentIKWeapon->moving && !currentIKWeapon->isReloadingWeapon();
}
void playerWeaponsManager::changeToChosen() {
    if (usingDualWeapon) return changeSingleWeapon(weaponsList[choosedWeapon]->getWeaponSystemName());
    usingQuickDrawWeapon = isThirdPersonView && useQuickDrawWeapon && isUsingWeapons();
    if (usingQuickDrawWeapon) quicChangeWeaponThirdPersonAction();
    else if (isUsingWeapons()) setChange(changes::toWeapon, false);
    else if (!changingWeapon) weaponChanged();          // else the change under way brings it up
}
/// Who gives away what he was changing to keeps the old one, or takes another.
void playerWeaponsManager::changeElsewhere() {
    if (currentIKWeapon && currentIKWeapon->weaponEnabled) setWeaponByElement(currentIKWeapon);
    else chooseNext(choosedWeapon, true);
}
void playerWeaponsManager::chooseNext(int lost, bool comesUp) {
    setChange(changes::none, false);
    if (!setNextWeaponAvailableToIndex(lost)) return;
    IKWeaponSystem& next = *weaponsList[choosedWeapon];
    if (!comesUp) weaponChanged();
    else if (next.weaponConfiguredAsDualWeapon) changeToPairOf(next);
    else setChange(changes::toWeapon, true);
}
/// The camera is on its way into the head: a weapon before it would hang in the air, as large as he is.
static bool fliesIntoHead(const ref<playerCamera>& view) {
    const auto eye = view ? view->getMainCamera() : nullptr;
    return eye && view->getPivotCameraTransform() && distance(eye->object().transform.position(), view->getPivotCameraTransform()->position()) > 0.2f;
}
void playerWeaponsManager::goOnWithChange() {
    if (!changingWeapon) return;
    if (!std::exchange(keepingWeapon, true)) {
        if (isUsingWeapons()) drawOrKeepWeapon(false);
        handsLetGo.set();
    }
    const auto moves = [](const ref<IKWeaponSystem>& weapon) { return weapon && weapon->moving; };
    const bool pairMoves = moves(previousRightIKWeapon) || moves(previousLeftIKWeapon);
    if (currentWeaponIsMoving() || moves(currentIKWeapon) || moves(previousSingleIKWeapon) || pairMoves) {
        handsLetGo.set();
        return;
    }
    if (!handsLetGo.isOver(1) && (isThirdPersonView ? IKManager && IKManager->usingWeapons : fliesIntoHead(playerCameraManager))) return;      // who has no hands at work waits in vain

    for (const auto& weapon : {currentRightIKWeapon, currentLeftIkWeapon, currentIKWeapon, previousRightIKWeapon}) if (weapon) weapon->disablingDualWeapon = false;
    const bool toPair = changingDualWeapon, fromPair = changingSingleWeapon;
    weaponChanged();
    setChange(changes::none, false);
    carryingSingleWeaponPreviously = carryingDualWeaponsPreviously = false;
    if (fromPair) {
        currentRightIKWeapon = currentLeftIkWeapon = nullptr;
        currentRightWeaponSystem = currentLeftWeaponSystem = nullptr;
    }
    const bool staysHolstered = std::exchange(changeEndsHolstered, false);
    if (toPair) setWeaponByElement(currentRightIKWeapon);
    if (playerIsDead || staysHolstered) return;
    if (toPair) drawDualWeapons();
    else drawOrKeepWeapon(true);
}

// The chosen one becomes the current one

void playerWeaponsManager::weaponChanged() {
    if (choosedWeapon < 0 || choosedWeapon >= static_cast<int>(weaponsList.size())) return;
    const ref<IKWeaponSystem> chosen = weaponsList[choosedWeapon];
    if (!isPair()) chosen->setCurrentWeaponState(true);
    getCurrentWeapon();
    updateWeaponHUDInfo();
    updateAmmo();
    getCurrentWeaponRotation(chosen);
}
void playerWeaponsManager::unselectCurrent() { if (currentIKWeapon) currentIKWeapon->setCurrentWeaponState(false); }
void playerWeaponsManager::getCurrentWeapon() {
    for (const auto& weapon : weaponsList) {
        if (isPair()) {
            const std::string itsName = weapon->getWeaponSystemName();
            if (itsName == currentRighWeaponName) {
                currentRightIKWeapon = weapon, currentRightWeaponSystem = weapon->weaponSystemManager;
                if (!weapon->checkAttachmentsHUD()) setRightWeaponAttachmentPanelState(false);
            }
            if (itsName == currentLeftWeaponName) {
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
    targetRotation = isPair() || weapon->usingWeaponAsOneHandWield ? 0 : weapon->extraRotation;
}
void playerWeaponsManager::setFirstWeaponWithLowerKeyNumber() {
    int lowest = 10000;
    for (const auto& weapon : weaponsList) if (weapon->weaponEnabled) lowest = std::min(lowest, weapon->getWeaponSystemKeyNumber());
    for (std::size_t i = 0; i < weaponsList.size(); ++i) {
        const bool isIt = weaponsList[i]->weaponEnabled && weaponsList[i]->getWeaponSystemKeyNumber() == lowest;
        weaponsList[i]->setCurrentWeaponState(isIt);
        if (isIt) choosedWeapon = static_cast<int>(i);
    }
}
bool playerWeaponsManager::checkAndSetWeaponsAvailable() {
    const bool loads = loadCurrentPlayerWeaponsFromSaveFile && gameSystemManager && gameSystemManager->loadEnabled;
    for (std::size_t i = 0; i < weaponsList.size(); ++i) {
        IKWeaponSystem& weapon = *weaponsList[i];
        if (!(weapon.weaponEnabled ? !loads || weapon.currentWeapon : weapon.currentWeapon && loadCurrentPlayerWeaponsFromSaveFile)) continue;
        weapon.setCurrentWeaponState(true);
        choosedWeapon = static_cast<int>(i);
        return true;
    }
    return false;
}
void playerWeaponsManager::stopAllRoutinesOnDeath() {
    stopShowObjectMessageRoutine();
    cameraFovRoutine.stop();
    disableWeaponHUDRoutine.stop();
    changeExtraRotation.stop();
    releaseTriggers();
}
