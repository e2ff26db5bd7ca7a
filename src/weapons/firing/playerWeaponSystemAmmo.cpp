/*
 * Counts a weapon's rounds, keeps displays and inventory in step with them, and runs the reload.
 * The stock is either the weapon's own reserve or the character's inventory, and ammoInventory()
 * decides which, so functions that add or remove rounds branch on it. A reload is a coroutine that
 * waits through its stages and loads the rounds only at the end. A guard object inside it gives
 * trigger and hands back however the run ends. Starting a reload stops the previous one, and
 * stopping it early through stopReloadAction() does the loading on the spot.
 */
#include "inventory/inventoryManager.h"
#include "platform/animation/clipPlayer.h"
#include "platform/ui/uiText.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// Counting

void playerWeaponSystem::setAmmoValues() {
    weaponInfo& info = weaponSettings;
    // Has to come before extra rounds are added: with clipSize 30 and an extra size of 5, the
    // capacity would otherwise become 35 and magazineCapacity() would answer 40.
    if (info.ammoPerClip == 0) info.ammoPerClip = info.clipSize;
    // A saved count wins, even over startWithEmptyClip, and gets no extra rounds, as it already
    // contains them. Otherwise 30 rounds and an extra size of 5 start as 35.
    if (projectilesInMagazine != -1) info.clipSize = projectilesInMagazine;  // as it was saved, with all that was added then
    else if (info.startWithEmptyClip) info.clipSize = 0;
    else if (weaponsManager) info.clipSize += weaponsManager->magazineExtraSizeStat;
    info.auxRemainAmmo = info.remainAmmo;
}

void playerWeaponSystem::setInitialProjectilesInMagazine(int newAmount) {
    // Kept, so it also wins whenever setAmmoValues() runs later, as it does in
    // initializeComponents().
    projectilesInMagazine = newAmount;
    setAmmoValues();
}

int playerWeaponSystem::magazineCapacity() {
    // The extra size is added on each call instead of being stored in ammoPerClip, so a change of
    // the stat counts at once and is not added twice.
    return weaponSettings.ammoPerClip + (weaponsManager ? weaponsManager->magazineExtraSizeStat : 0);
}

bool playerWeaponSystem::isUseRemainAmmoFromInventoryActive() const {
    return weaponSettings.useRemainAmmoFromInventory || (weaponsManager && weaponsManager->useAmmoFromInventoryInAllWeapons);
}

void playerWeaponSystem::updateAmmoDisplay() {
    updateAmmoInfo();
    if (weaponsManager) weaponsManager->updateAmmo();
    checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey();
}

void playerWeaponSystem::removeAmmoFromInventory(int amount) {
    if (!weaponsManager || !isUseRemainAmmoFromInventoryActive()) return;
    weaponsManager->useAmmoFromInventory(weaponSettings.ammoName, amount);
    weaponsManager->checkToUpdateInventoryWeaponAmmoText();
}

void playerWeaponSystem::updateAmmoInfo() {
    const weaponInfo& info = weaponSettings;
    if (!info.HUD) return;
    if (info.clipSizeText) info.clipSizeText->setText(std::to_string(info.clipSize));
    if (info.remainAmmoText) info.remainAmmoText->setText(info.infiniteAmmo ? "Inf" : std::to_string(info.remainAmmo));
}

void playerWeaponSystem::checkToUpdateInventoryWeaponAmmoTextFromWeaponSystem() {
    if (weaponsManager) weaponsManager->checkToUpdateInventoryWeaponAmmoText();
}

void playerWeaponSystem::checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey() {
    if (weaponsManager) weaponsManager->checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(weaponSettings.numberKey);
}

void playerWeaponSystem::getAmmo(int amount) {
    weaponInfo& info = weaponSettings;
    // Read before the counts change, since only a weapon that had no rounds at all reloads by
    // itself below.
    const bool wasEmpty = info.remainAmmo <= 0 && info.isMagazineEmpty();
    if (ammoInventory()) {  // from where they have been taken
        // Here the rounds go from the reserve straight into the magazine: 10 loaded and 40 in
        // reserve become 15 and 35 with an amount of 5.
        info.clipSize += amount;
        info.remainAmmo -= amount;
    } else info.remainAmmo += amount;
    // A negative amount takes rounds away, and the reserve stops at 0: 5 in reserve and an amount
    // of -8 leave 0.
    info.remainAmmo = std::max(info.remainAmmo, 0);
    info.auxRemainAmmo = info.remainAmmo;
    updateAmmoDisplay();
    // In first person carrying it is enough; in third person it has to be aimed.
    const bool isRaised = carryingWeaponInFirstPerson || aimingInThirdPerson;
    if (wasEmpty && isRaised && info.autoReloadWhenClipEmpty && info.hasReserve()) manualReload();
}

void playerWeaponSystem::setRemainAmmoAmount(int newRemainAmmoAmount) {
    if (weaponSettings.remainAmmo == newRemainAmmoAmount) return;
    weaponSettings.remainAmmo = weaponSettings.auxRemainAmmo = newRemainAmmoAmount;
    updateAmmoDisplay();
}

void playerWeaponSystem::setMagazineSize(int magazineSize) {
    // Loaded rounds above the new size are not removed here; setOriginalMagazineSize() moves them
    // out before it calls this.
    weaponSettings.ammoPerClip = magazineSize;
    if (weaponsManager) weaponsManager->updateWeaponHUDInfo();
    updateAmmoInfo();
}

void playerWeaponSystem::setOriginalMagazineSize() {
    weaponInfo& info = weaponSettings;
    info.ammoPerClip = originalSettings.ammoPerClip;
    // ammoPerClip is already restored, as magazineCapacity() reads it. With 45 loaded and a
    // capacity of 30, 15 are handed back; if the inventory has room for only 10, the magazine
    // keeps 35 and no round is lost.
    if (const int excessRounds = info.clipSize - magazineCapacity(); excessRounds > 0) info.clipSize -= receiveRounds(excessRounds);
    setMagazineSize(info.ammoPerClip);
}

ref<inventoryManager> playerWeaponSystem::ammoInventory() const {
    // Null without a manager, when inventory ammo is off, or when the manager has no inventory.
    // Callers then use the weapon's own reserve.
    return weaponsManager && isUseRemainAmmoFromInventoryActive() ? weaponsManager->playerInventoryManager : nullptr;
}

int playerWeaponSystem::freeAmmoSpace() {
    // A limit of 100 with 90 in reserve leaves 10; a reserve above its limit gives 0, not a
    // negative number.
    return hasAmmoLimit() ? std::max(weaponSettings.ammoLimit - weaponSettings.remainAmmo, 0) : std::numeric_limits<int>::max();
}

int playerWeaponSystem::receiveRounds(int amount) {
    // getAmmo() applies no limit to the weapon's own reserve, so a caller that has to respect
    // ammoLimit asks freeAmmoSpace() first.
    if (!ammoInventory()) {
        getAmmo(amount);
        return amount;
    }
    // Takes no more than the inventory holds: -20 with 12 in stock removes 12. The answer is then
    // 0, as nothing was received.
    if (amount < 0) removeAmmoFromInventory(std::min(-amount, ammoInventory()->reserveAmmoOf(weaponSettings.ammoName)));
    const int taken = amount > 0 ? std::max(ammoInventory()->tryToPickUpObjectByName(weaponSettings.ammoName, amount), 0) : 0;
    weaponsManager->setWeaponRemainAmmoFromInventory(this);
    return taken;
}

void playerWeaponSystem::setCurrentProjectilesInMagazine(int newAmount) {
    weaponSettings.clipSize = newAmount;
    if (weaponsManager) weaponsManager->updateWeaponHUDInfo();
    updateAmmoInfo();
}

// Reloading

void playerWeaponSystem::reloadSingleProjectile() {
    // loadOneRound() answers what the reserve lost, so a full magazine or infinite ammo charges
    // the inventory with 0.
    if (usesAmmo()) removeLoadedFromInventory(weaponSettings.loadOneRound(magazineCapacity()));
}

void playerWeaponSystem::manualReload() {
    if (!reloading && weaponSettings.weaponUsesAmmo && weaponSettings.clipSize < magazineCapacity()) reloadWeapon();
}

void playerWeaponSystem::reloadWeapon() {
    // The old run has to end before the new one sets the trigger state and the reloading flag.
    reloadRoutine.stop();
    reloadRoutine = waitToReload();
}

void playerWeaponSystem::stopReloadAction() {
    reloadRoutine.stop();
    // The stopped routine no longer reaches its own loading step, so this is done here instead.
    checkRemainAmmo();
    if (weaponHasAnimation && weaponSettings.useReloadAnimation && canUseReloadAnimation() && weaponAnimation) weaponAnimation->rewind();
}

bool playerWeaponSystem::canUseReloadAnimation() const {
    return isFirstPersonActive() ? weaponSettings.useReloadOnFirstPerson : weaponSettings.useReloadOnThirdPerson;
}

/// However it has ended: trigger and hands are free again, unless an act has them, whose end says so itself.
void playerWeaponSystem::handleReloadEnd() {
    setTriggerState(triggerState::ready);
    placeMagazineInPlayerHand(false);
    if (reloadingWithAnimationActive && IKWeaponManager && weaponsManager && !weaponsManager->isActionActiveInPlayer())
        IKWeaponManager->setReloadingWithAnimationActiveState(false);
}

routine playerWeaponSystem::waitToReload() {
    // The clean-up is in a destructor so that it also runs if the coroutine is destroyed during
    // one of its waits, where no code after the wait would be reached.
    struct reloadGuard : scopedFlag {
        explicit reloadGuard(playerWeaponSystem& w) : scopedFlag(w.reloading, w.reloadRoutine), weapon(w) {
            w.setTriggerState(triggerState::reloading);
        }

        ~reloadGuard() {
            // A run that a newer one has replaced must not free the trigger that the newer one
            // holds.
            if (isLatestRun()) weapon.handleReloadEnd();
        }

        playerWeaponSystem& weapon;
    };

    const weaponInfo& info = weaponSettings;
    // Delays and events follow the view in which the reload began, even if it changes during a
    // wait. Only canUseReloadAnimation() asks again.
    const bool isFirstPerson = isFirstPersonActive();

    setTriggerState(triggerState::ready);  // ends a burst or a lock
    if (!info.hasReserve()) {
        playWeaponSoundEffect(false);
        co_return;
    }
    // It needs a name: a temporary would be destroyed at the end of this statement and end the
    // reloading state at once.
    const reloadGuard guard(*this);
    if (isFirstPerson ? info.usePreReloadDelayFirstPerson : info.usePreReloadDelayThirdPerson) {
        const float wait = isFirstPerson ? info.preReloadDelayFirstPerson : info.preReloadDelayThirdPerson;
        co_await seconds(wait);
    }
    if (isFirstPerson && IKWeaponManager) IKWeaponManager->reloadWeaponFirstPerson();
    if (info.useReloadEvent && (isFirstPerson ? info.useReloadEventFirstPerson : info.useReloadEventThirdPerson)) {
        if (isFirstPerson) (usingDualWeapon ? info.reloadDualWeaponFirstPersonEvent : info.reloadSingleWeaponFirstPersonEvent)();
        else (usingDualWeapon ? info.reloadDualWeaponThirdPersonEvent : info.reloadSingleWeaponThirdPersonEvent)();
    }
    if (info.dropClipWhenReload && (isFirstPerson ? info.dropClipWhenReloadFirstPerson : info.dropClipWhenReloadThirdPerson)) {
        const float wait = isFirstPerson ? info.delayDropClipWhenReloadFirstPerson : info.delayDropClipWhenReloadThirdPerson;
        co_await seconds(wait);
        dropMagazine();
    }
    if (info.createShellsOnReload) {
        const float wait = isFirstPerson ? info.createShellsOnReloadDelayFirstPerson : info.createShellsOnReloadDelayThirdPerson;
        co_await seconds(wait);
        createShells();
    }
    if (isFirstPerson ? info.useReloadDelayFirstPerson : info.useReloadDelayThirdPerson) {
        const float wait = isFirstPerson ? info.reloadDelayFirstPerson : info.reloadDelayThirdPerson;
        co_await seconds(wait);
    }
    if (info.useReloadAnimation && canUseReloadAnimation() && weaponHasAnimation && weaponAnimation) {
        weaponAnimation->setSpeed(info.reloadAnimationName, info.reloadAnimationSpeed);
        weaponAnimation->play(info.reloadAnimationName);
    }
    if (info.reloadSoundEffect) playSound(info.reloadSoundEffect);
    // The waits add up: 0.2 before the reload, 0.3 for the dropped clip, 0.1 for the shells, 0.4
    // of reload delay and 1.5 here load the rounds after 2.5 seconds.
    const float wait = isFirstPerson ? info.reloadTimeFirstPerson : info.reloadTimeThirdPerson;
    co_await seconds(wait);
    checkRemainAmmo();
}

void playerWeaponSystem::placeMagazineInPlayerHand(bool state) {
    if (!weaponSettings.clipModel) return;
    // Copied when it is first shown, then switched on and off. Hiding it before that creates
    // nothing, which matters because handleReloadEnd() hides it after each reload.
    if (!currentMagazine && state) currentMagazine = world().copy(weaponSettings.magazineInHandSceneObject);
    if (!currentMagazine) return;
    currentMagazine->setActive(state);
    if (state && IKWeaponManager)
        IKWeaponManager->placeMagazineInPlayerHand(&currentMagazine->transform, weaponSettings.magazineInHandTransform);
}
