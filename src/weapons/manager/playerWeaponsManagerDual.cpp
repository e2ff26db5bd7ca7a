// Two weapons, one in each hand. They are taken and put away together; when they part, one of them stays the chosen one.
#include "character/ik/IKSystem.h"
#include "inventory/inventoryManager.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"
#include "weapons/manager/weaponListManager.h"

// Which two

void playerWeaponsManager::changeDualWeapons(const std::string& rightWeaponName, const std::string& lefWeaponName) {
    if (!canBePaired(rightWeaponName, lefWeaponName) || !checkIfWeaponIsAvailable(rightWeaponName)
            || !checkIfWeaponIsAvailable(lefWeaponName))
        return;
    if (usingDualWeapon && rightWeaponName == currentRighWeaponName && lefWeaponName == currentLeftWeaponName) return;
    carryingDualWeaponsPreviously = usingDualWeapon;
    carryingSingleWeaponPreviously = isUsingWeapons() && !usingDualWeapon;
    if (usingDualWeapon) keepDualWeapons();
    else if (isUsingWeapons()) drawOrKeepWeapon(false);
    previousSingleIKWeapon = currentIKWeapon;
    inner->pairUp(rightWeaponName, lefWeaponName);
    choosedWeapon = getWeaponIndexByName(currentRighWeaponName);
    inner->setWeaponChange(internals::changeKind::toPair, true);
    inner->lastWeaponMotionTime.setToNow();
}

void playerWeaponsManager::internals::changeToPairOf(IKWeaponSystem& weapon) {
    const std::string weaponName = weapon.getWeaponSystemName(), partnerName = weapon.linkedDualWeaponName;
    manager.chooseDualWeaponIndex = weapon.getWeaponSystemKeyNumber();
    weapon.usingRightHandDualWeapon ? manager.changeDualWeapons(weaponName, partnerName)
                                    : manager.changeDualWeapons(partnerName, weaponName);
}

bool playerWeaponsManager::canBePaired(const std::string& rightWeaponName, const std::string& lefWeaponName) {
    const ref<IKWeaponSystem> right = getIKWeaponSystem(rightWeaponName), left = getIKWeaponSystem(lefWeaponName);
    const bool areDifferent = right && left && right != left;
    return areDifferent && right->canBeHeldIn(true) && left->canBeHeldIn(false);
}

void playerWeaponsManager::internals::pairUp(const std::string& rightWeaponName, const std::string& lefWeaponName) {
    manager.currentRighWeaponName = rightWeaponName;
    manager.currentLeftWeaponName = lefWeaponName;
    manager.setCurrentRightIkWeaponByName(rightWeaponName);
    manager.setCurrentLeftIKWeaponByName(lefWeaponName);
    const ref<IKWeaponSystem> right = manager.getIKWeaponSystem(rightWeaponName), left = manager.getIKWeaponSystem(lefWeaponName);
    unpair(*right);
    unpair(*left);
    right->setWeaponConfiguredAsDualWepaonState(true, lefWeaponName);
    left->setWeaponConfiguredAsDualWepaonState(true, rightWeaponName);
    right->usingRightHandDualWeapon = true;  // a number key asks which hand has it
    left->usingRightHandDualWeapon = false;
}

void playerWeaponsManager::setCurrentRightIkWeaponByName(const std::string& weaponName) {
    if (const auto weapon = getIKWeaponSystem(weaponName); weapon && weapon->weaponEnabled)
        currentRightIKWeapon = weapon, currentRightWeaponSystem = weapon->weaponSystemManager;
}

void playerWeaponsManager::setCurrentLeftIKWeaponByName(const std::string& weaponName) {
    if (const auto weapon = getIKWeaponSystem(weaponName); weapon && weapon->weaponEnabled)
        currentLeftIkWeapon = weapon, currentLeftWeaponSystem = weapon->weaponSystemManager;
}

void playerWeaponsManager::drawDualWeaponsIfNotCarryingWeapons() {
    if (!generalWeaponsInputActive || !activateDualWeaponsEnabled || !canUseWeaponsInput() || usingDualWeapon) return;
    if (weaponsAreMoving() || currentWeaponIsMoving() || !currentIKWeapon->weaponEnabled) return;
    if (currentIKWeapon->weaponConfiguredAsDualWeapon) return inner->changeToPairOf(*currentIKWeapon);
    const std::string right = currentIKWeapon->getWeaponSystemName();
    const bool usesInventory = storePickedWeaponsOnInventory && playerInventoryManager;
    std::string left = usesInventory ? playerInventoryManager->getFirstSingleWeaponSlot(right) : std::string();
    if (usesInventory && left.empty()) return;
    if (const auto slotWeapon = getIKWeaponSystem(left); !slotWeapon || !slotWeapon->canBeHeldIn(false)) {
        const auto partner = std::find_if(weaponsList.begin(), weaponsList.end(), [&](const auto& weapon) {
            return weapon->weaponEnabled && !weapon->weaponConfiguredAsDualWeapon && weapon != currentIKWeapon
                    && weapon->canBeHeldIn(false);
        });
        if (partner == weaponsList.end()) return;
        left = (*partner)->getWeaponSystemName();
    }
    changeDualWeapons(right, left);
    if (changingDualWeapon) updateWeaponSlotInfo();
}

// Out and away

void playerWeaponsManager::internals::drawOrHolsterOneOfPair(bool isRightWeapon, bool draws) {
    manager.currentIKWeapon = isRightWeapon ? manager.currentRightIKWeapon : manager.currentLeftIkWeapon;
    manager.currentWeaponSystem = isRightWeapon ? manager.currentRightWeaponSystem : manager.currentLeftWeaponSystem;
    manager.checkIfCurrentIkWeaponNotNull();
    IKWeaponSystem& weapon = *manager.currentIKWeapon;
    if (manager.showDebugLog) logInformation("drawing right weapon " + toText(isRightWeapon) + " " + weapon.object().name);
    if (draws) {
        if (weapon.usingWeaponAsOneHandWield) weapon.setCurrentWeaponAsTwoHandsWield();
        for (const auto& info : {weapon.thirdPersonWeaponInfo, weapon.firstPersonWeaponInfo})
            info->usedOnRightHand = isRightWeapon, info->dualWeaponActive = true;
        manager.usingDualWeapon = true;
        if (manager.mainWeaponListManager) manager.mainWeaponListManager->usingDualWepaon = true;
        const auto& info = weapon.thirdPersonWeaponInfo;
        if (const auto& ikSystem = manager.IKManager)
            isRightWeapon ? ikSystem->setIKWeaponsRightHandSettings(info) : ikSystem->setIKWeaponsLeftHandSettings(info);
        weapon.setCurrentWeaponState(true);
        weapon.setUsingRightHandDualWeaponState(isRightWeapon);
        weapon.setUsingDualWeaponState(true);
        manager.getCurrentWeaponRotation(manager.currentIKWeapon);
    }
    manager.drawOrKeepWeapon(draws);
    manager.disableFreeFireModeState();
}

void playerWeaponsManager::drawCurrentDualWeaponSelected(bool isRightWeapon) {
    if (!currentRightIKWeapon || !currentLeftIkWeapon) return;
    inner->drawOrHolsterOneOfPair(isRightWeapon, !(isRightWeapon ? currentRightWeaponSystem : currentLeftWeaponSystem)->carryingWeapon());
    if (!currentRightWeaponSystem->carryingWeapon() && !currentLeftWeaponSystem->carryingWeapon()) return inner->stopUsingPair();
    (isThirdPersonView ? carryingWeaponInThirdPerson : carryingWeaponInFirstPerson) = true;  // the other one is still in hand
    enableOrDisableWeaponsHUD(true);
    enableOrDisableWeaponCursor(true);
}

void playerWeaponsManager::drawRightWeapon() { drawCurrentDualWeaponSelected(true); }

void playerWeaponsManager::drawLeftWeapon() { drawCurrentDualWeaponSelected(false); }

void playerWeaponsManager::drawDualWeapons() {
    const auto isOwned = [](const ref<IKWeaponSystem>& weapon) { return weapon && weapon->weaponEnabled; };
    if (playerIsDead || !isOwned(currentRightIKWeapon) || !isOwned(currentLeftIkWeapon)) return;
    setWeaponByElement(currentRightIKWeapon);  // it is the chosen one, also while they can't be drawn
    if (!weaponsModeActive) return;
    aimWhenItIsReady = false;  // the aim's key fires the left one
    for (const bool isRight : {false, true}) inner->drawOrHolsterOneOfPair(isRight, true);
}

void playerWeaponsManager::keepDualWeapons() {
    if (!usingDualWeapon) return;
    previousRightIKWeapon = currentRightIKWeapon;
    previousLeftIKWeapon = currentLeftIkWeapon;
    for (const bool isRight : {false, true}) inner->drawOrHolsterOneOfPair(isRight, false);
    inner->stopUsingPair();
}

void playerWeaponsManager::disableCurrentDualWeapon() { disableCurrentWeapon(); }

// Apart

void playerWeaponsManager::internals::stopUsingPair() {
    manager.usingDualWeapon = false;
    manager.disableDualWeaponStateOnWeapons();
    const bool rightRemains = std::exchange(manager.setRightWeaponAsCurrentSingleWeapon, true);
    if (std::exchange(manager.settingSingleWeaponFromNumberKeys, false))
        manager.setWeaponByName(manager.singleWeaponNameToChangeFromNumberkeys);
    else if (const auto& remainingWeapon = rightRemains ? manager.currentRightIKWeapon : manager.currentLeftIkWeapon;
             remainingWeapon && remainingWeapon->weaponEnabled)
        manager.setWeaponByElement(remainingWeapon);
    manager.weaponChanged();
}

void playerWeaponsManager::disableDualWeaponStateOnWeapons() {
    if (mainWeaponListManager) mainWeaponListManager->usingDualWepaon = false;
    for (const auto& weapon : {currentRightIKWeapon, currentLeftIkWeapon}) {
        if (!weapon || !weapon->usingDualWeapon || weapon->usingWeaponAsOneHandWield) continue;
        weapon->setUsingDualWeaponState(false);
        weapon->disableUsingDualWeaponState();  // it has the places of that hand until it is on its holster
    }
    if (IKManager) IKManager->setUsingDualWeaponState(false);
}

void playerWeaponsManager::keepDualWeaponAndDrawSingle(bool drawRightWeaponActive) {
    const ref<IKWeaponSystem> remainingWeapon = drawRightWeaponActive ? currentRightIKWeapon : currentLeftIkWeapon;
    if (!remainingWeapon) return;
    settingSingleWeaponFromNumberKeys = true;
    singleWeaponNameToChangeFromNumberkeys = remainingWeapon->getWeaponSystemName();
    separateDualWeapons();
    chooseDualWeaponIndex = remainingWeapon->getWeaponSystemKeyNumber();
}

void playerWeaponsManager::separateDualWeapons() {
    carryingDualWeaponsPreviously = usingDualWeapon;
    usingDualWeapon ? keepDualWeapons() : inner->stopUsingPair();
    if (currentRightIKWeapon) inner->unpair(*currentRightIKWeapon);
    inner->setWeaponChange(internals::changeKind::fromPair, true);
    updateSingleWeaponSlotInfo();
}

void playerWeaponsManager::internals::unpair(IKWeaponSystem& weapon) {
    if (!weapon.weaponConfiguredAsDualWeapon) return;
    const ref<IKWeaponSystem> partner = manager.getIKWeaponSystem(weapon.linkedDualWeaponName);
    weapon.setWeaponConfiguredAsDualWepaonState(false, {});
    if (partner) partner->setWeaponConfiguredAsDualWepaonState(false, {});
}

void playerWeaponsManager::removeWeaponConfiguredAsDualWeaponState(int keyNumberToSearch) {
    for (const auto& weapon : weaponsList)
        if (weapon->weaponEnabled && weapon->getWeaponSystemKeyNumber() == keyNumberToSearch)
            weapon->setWeaponConfiguredAsDualWepaonState(false, {});
}

// Its keys

void playerWeaponsManager::inputDrawRightWeapon() {
    const bool isPairReady = usingDualWeapon && !currentWeaponIsMoving() && !changingDualWeapon;
    if (generalWeaponsInputActive && canUseWeaponsInput() && isPairReady) keepDualWeaponAndDrawSingle(true);
}

void playerWeaponsManager::inputDrawLeftWeapon() {
    const bool isPairReady = usingDualWeapon && !currentWeaponIsMoving() && !changingDualWeapon;
    if (generalWeaponsInputActive && canUseWeaponsInput() && isPairReady) keepDualWeaponAndDrawSingle(false);
}

void playerWeaponsManager::inputKeepDualWeapons() { inputDrawRightWeapon(); }

// The hand is there

void playerWeaponsManager::dualWeaponReadyToMove(bool isRightWeapon) {
    if (const auto& weapon = isRightWeapon ? currentRightIKWeapon : currentLeftIkWeapon)
        weapon->drawOrKeepWeaponThirdPerson(carryingWeaponInThirdPerson);
}

void playerWeaponsManager::dualWeaponReadyToMoveDirectlyOnDrawHand(bool isRightWeapon) {
    if (const auto& weapon = isRightWeapon ? currentRightIKWeapon : currentLeftIkWeapon)
        weapon->placeWeaponDirectlyOnDrawHand(carryingWeaponInThirdPerson);
}
