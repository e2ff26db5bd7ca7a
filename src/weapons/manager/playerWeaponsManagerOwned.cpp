// Which weapons a character has. Those that share a place on the body give way to each other: dropped, or back into the inventory.
#include "character/ik/IKSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryManager.h"
#include "platform/ui/uiText.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

bool playerWeaponsManager::checkIfWeaponCanBePicked(const std::string& weaponName) {
    instantiateWeaponInRunTime(weaponName);
    return std::any_of(weaponsList.begin(), weaponsList.end(),
            [&](const auto& weapon) { return !weapon->weaponEnabled && weapon->getWeaponSystemName() == weaponName; });
}

void playerWeaponsManager::enableWeaponByName(const std::string& weaponName) {
    if (!storePickedWeaponsOnInventory) pickWeapon(weaponName);
    else if (playerInventoryManager) playerInventoryManager->tryToPickUpObjectByName(weaponName);
}

/// One more: its hands are at rest, and it hangs where it belongs.
void playerWeaponsManager::internals::addToOwned(IKWeaponSystem& weapon) {
    weapon.setHandsIKTargetValue(0, 0);
    weapon.setIKWeight(0, 0);
    weapon.setWeaponEnabledState(true);
    weapon.enableOrDisableWeaponMesh(manager.isThirdPersonView && !weapon.hideWeaponIfKeptInThirdPerson);
    manager.anyWeaponAvailable = true;
}

void playerWeaponsManager::internals::removeFromOwned(IKWeaponSystem& weapon) {
    weapon.setWeaponEnabledState(false);
    weapon.wasRemoved = true;
    weapon.setCurrentWeaponState(false);
    weapon.enableOrDisableWeaponMesh(false);
    weapon.setHandsIKTargetValue(0, 0);
    weapon.setIKWeight(0, 0);
    manager.resetCurrentWeaponRotation(&weapon);
    unpair(weapon);
    manager.anyWeaponAvailable = manager.checkIfWeaponsAvailable();
    if (manager.changingWeapon && !manager.changingDualWeapon && manager.weaponsList[manager.choosedWeapon] == &weapon)
        redirectWeaponChange();
}

/// Draws it, or only chooses it when no other is in hand.
void playerWeaponsManager::internals::trySwitchTo(ref<IKWeaponSystem> weapon, bool draws) {
    draws = draws && !manager.playerIsDead;
    const bool hasWeaponInHand =
            manager.changingWeapon || (manager.isUsingWeapons() && manager.currentIKWeapon && manager.currentIKWeapon->weaponEnabled);
    if (!hasWeaponInHand) {
        setWeaponChange(changeKind::none, false);
        manager.setWeaponByElement(weapon);
        manager.getCurrentWeaponRotation(weapon);
        if (draws) manager.drawOrKeepWeapon(true);
        return;
    }
    if (!draws) return;  // the one in hand stays
    deselectCurrentWeapon();
    manager.choosedWeapon = manager.getWeaponIndexByName(weapon->getWeaponSystemName());
    if (!manager.changingWeapon) changeToChosen();  // else it goes on to this one
}

bool playerWeaponsManager::pickWeapon(const std::string& weaponName) {
    initializePlayerWeaponsValues();  // it may be the first thing that happens in a level
    instantiateWeaponInRunTime(weaponName);
    const std::string wanted = lowerCase(weaponName);
    const auto found = std::find_if(weaponsList.begin(), weaponsList.end(),
            [&](const auto& entry) { return lowerCase(entry->getWeaponSystemName()) == wanted; });
    if (found == weaponsList.end()) return false;
    const ref<IKWeaponSystem> weapon = *found;
    if (weapon->weaponEnabled) return true;
    if (const ref<IKWeaponSystem> weaponOfSamePocket = inner->ownedOfSamePocket(*weapon)) {
        IKWeaponToDrop = weaponOfSamePocket;
        if (!dropCurrentWeapon(weaponOfSamePocket, false, false)) {
            showObjectMessage(weaponOfSamePocket->getWeaponSystemName() + " " + cantPickWeaponMessage, weaponMessageDuration,
                    weaponsMessageWindow);
            return false;
        }
    }
    // with its initial contents; whoever hands it over sets others afterwards
    if (weapon->wasRemoved) weapon->readWeaponState(inventoryInfo());
    inner->addToOwned(*weapon);
    inner->trySwitchTo(weapon, setWeaponWhenPicked && weaponsModeActive);
    return true;
}

/// The weapon that the character has already in the same place.
ref<IKWeaponSystem> playerWeaponsManager::internals::ownedOfSamePocket(const IKWeaponSystem& weapon) const {
    const auto pocket = subPocketOf(weapon);
    if (!pocket) return nullptr;
    for (const auto& entry : pocket->weaponList) {
        const auto other = entry ? entry->get<IKWeaponSystem>() : nullptr;
        if (other && other->weaponEnabled && other != &weapon) return other;
    }
    return nullptr;
}

// Through the inventory

ref<IKWeaponSystem> playerWeaponsManager::equipWeapon(const std::string& weaponName, bool initializingInventory, bool equippingDualWeapon,
        const std::string& rightWeaponName, const std::string& lefWeaponName) {
    initializePlayerWeaponsValues();
    checkTypeView();
    instantiateWeaponInRunTime(weaponName);
    const ref<IKWeaponSystem> weapon = getIKWeaponSystem(weaponName);
    if (!weapon || (weapon->weaponEnabled && !equippingDualWeapon)) return weapon;
    if (!equippingDualWeapon)
        if (const ref<IKWeaponSystem> weaponOfSamePocket = inner->ownedOfSamePocket(*weapon)) {
            inner->removeFromHands(weaponOfSamePocket);
            const std::string replacedName = weaponOfSamePocket->getWeaponSystemName();
            inner->removeFromOwned(*weaponOfSamePocket);
            if (playerInventoryManager) playerInventoryManager->unEquipObjectByName(replacedName);
        }
    if (!weapon->weaponEnabled) inner->addToOwned(*weapon);
    const bool keepsCurrentWeapon = drawPickedWeaponOnlyItNotPreviousWeaponEquipped && equippingPickedWeaponActive && isUsingWeapons();
    const bool drawsWhenEquipped = changeToNextWeaponWhenEquipped || drawWeaponWhenPicked;
    const bool draws = drawsWhenEquipped && !initializingInventory && !keepsCurrentWeapon && !playerIsDead;
    if (!equippingDualWeapon) {
        if (usingDualWeapon && draws && weaponsModeActive) {
            changeSingleWeapon(weaponName);
        } else inner->trySwitchTo(weapon, draws && weaponsModeActive);
    } else if (draws && weaponsModeActive) changeDualWeapons(rightWeaponName, lefWeaponName);
    else if (canBePaired(rightWeaponName, lefWeaponName)) inner->pairUp(rightWeaponName, lefWeaponName);
    return weapon;
}

void playerWeaponsManager::unequipWeapon(const std::string& weaponName, bool unequippingDualWeapon) {
    const ref<IKWeaponSystem> weapon = getIKWeaponSystem(weaponName);
    if (!weapon) return;
    const auto unequipInInventory = [&] {
        if (playerInventoryManager) playerInventoryManager->unEquipObjectByName(weaponName);
    };
    if (!weapon->weaponEnabled) return unequipInInventory();
    const bool isRight = weaponName == currentRighWeaponName, wasPair = usingDualWeapon;
    const bool wasCurrent = weapon == currentIKWeapon || (wasPair && (weapon == currentRightIKWeapon || weapon == currentLeftIkWeapon));
    const std::string remainingName = isRight ? currentLeftWeaponName : currentRighWeaponName;
    if (unequippingDualWeapon && isRight) setRightWeaponAsCurrentSingleWeapon = false;
    const bool wasInHand = wasCurrent && isUsingWeapons();
    inner->removeFromHands(weapon);
    inner->removeFromOwned(*weapon);
    unequipInInventory();
    if (!checkIfWeaponsAvailable()) {
        if (playerInventoryManager) playerInventoryManager->disableCurrentlySelectedIcon();
        return;
    }
    if (unequippingDualWeapon || (wasPair && wasCurrent)) {
        if (wasCurrent && weaponsModeActive) changeSingleWeapon(remainingName);
        return;
    }
    if (!wasCurrent || changingWeapon) return;  // a change goes on to what he wants
    inner->replaceLostWeapon(getWeaponIndexByName(weaponName), changeToNextWeaponWhenUnequipped && weaponsModeActive && wasInHand);
    chooseDualWeaponIndex = weaponsList[choosedWeapon]->getWeaponSystemKeyNumber();
}

/// Put away, it would be loaded at once, though what is in it has been written down.
void playerWeaponsManager::internals::cancelReload(IKWeaponSystem& weapon) {
    weapon.weaponSystemManager->stopReloadRoutine();
    if (weapon.reloadingWeapon) weapon.stopWeaponMovement();
}

void playerWeaponsManager::internals::removeFromHands(const ref<IKWeaponSystem>& weapon) {
    cancelReload(*weapon);
    if (weapon == manager.currentIKWeapon || isInCurrentPair(weapon)) manager.disableCurrentWeapon();
    weapon->stopWeaponMovement();  // it may be on its way to the holster
}

// Said on the screen

void playerWeaponsManager::showObjectMessage(const std::string& message, float messageDuration, ref<sceneObject> messagePanel) {
    stopShowObjectMessageRoutine();
    if (messagePanel) inner->weaponMessageRoutine = internals::showObjectMessageRoutine(*this, message, messageDuration, messagePanel);
}

void playerWeaponsManager::stopShowObjectMessageRoutine() {
    inner->weaponMessageRoutine.stop();
    if (const auto panel = std::exchange(inner->shownMessagePanel, nullptr)) panel->setActive(false);
}

routine playerWeaponsManager::internals::showObjectMessageRoutine(playerWeaponsManager& manager, std::string message, float messageDuration,
        ref<sceneObject> messagePanel) {
    if (manager.usingDevicesManager) manager.usingDevicesManager->checkDeviceName();
    manager.inner->shownMessagePanel = messagePanel;
    messagePanel->setActive(true);
    if (const auto text = messagePanel->getBelow<uiText>(true)) text->setText(message);
    co_await seconds(messageDuration);
    if (messagePanel) messagePanel->setActive(false);
}
