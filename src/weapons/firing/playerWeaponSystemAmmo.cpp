#include "inventory/inventoryManager.h"
#include "platform/animation/clipPlayer.h"
#include "platform/ui/uiText.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// Counting

void playerWeaponSystem::setAmmoValues() {
    weaponInfo& rounds = weaponSettings;
    if (rounds.ammoPerClip == 0) rounds.ammoPerClip = rounds.clipSize;
    if (projectilesInMagazine != -1) rounds.clipSize = projectilesInMagazine;  // as it was saved, with all that was added then
    else if (rounds.startWithEmptyClip) rounds.clipSize = 0;
    else if (weaponsManager) rounds.clipSize += weaponsManager->magazineExtraSizeStat;
    rounds.auxRemainAmmo = rounds.remainAmmo;
}
void playerWeaponSystem::setInitialProjectilesInMagazine(int newAmount) {
    projectilesInMagazine = newAmount;
    setAmmoValues();
}
int playerWeaponSystem::capacity() { return weaponSettings.ammoPerClip + (weaponsManager ? weaponsManager->magazineExtraSizeStat : 0); }
bool playerWeaponSystem::isUseRemainAmmoFromInventoryActive() const {
    return weaponSettings.useRemainAmmoFromInventory || (weaponsManager && weaponsManager->useAmmoFromInventoryInAllWeapons);
}

void playerWeaponSystem::roundsChanged() {
    updateAmmoInfo();
    if (weaponsManager) weaponsManager->updateAmmo();
    checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey();
}
void playerWeaponSystem::reserveUsed(int amount) {
    if (!weaponsManager || !isUseRemainAmmoFromInventoryActive()) return;
    weaponsManager->useAmmoFromInventory(weaponSettings.ammoName, amount);
    weaponsManager->checkToUpdateInventoryWeaponAmmoText();
}
void playerWeaponSystem::updateAmmoInfo() {
    const weaponInfo& shown = weaponSettings;
    if (!shown.HUD) return;
    if (shown.clipSizeText) shown.clipSizeText->setText(std::to_string(shown.clipSize));
    if (shown.remainAmmoText) shown.remainAmmoText->setText(shown.infiniteAmmo ? "Inf" : std::to_string(shown.remainAmmo));
}
void playerWeaponSystem::checkToUpdateInventoryWeaponAmmoTextFromWeaponSystem() {
    if (weaponsManager) weaponsManager->checkToUpdateInventoryWeaponAmmoText();
}
void playerWeaponSystem::checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey() {
    if (weaponsManager) weaponsManager->checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(weaponSettings.numberKey);
}

void playerWeaponSystem::getAmmo(int amount) {
    weaponInfo& rounds = weaponSettings;
    const bool wasEmpty = rounds.remainAmmo <= 0 && rounds.isEmpty();
    if (pockets()) {                                    // from where they have been taken
        rounds.clipSize += amount;
        rounds.remainAmmo -= amount;
    } else rounds.remainAmmo += amount;
    rounds.remainAmmo = std::max(rounds.remainAmmo, 0);
    rounds.auxRemainAmmo = rounds.remainAmmo;
    roundsChanged();
    const bool isRaised = carryingWeaponInFirstPerson || aimingInThirdPerson;
    if (wasEmpty && isRaised && rounds.autoReloadWhenClipEmpty && rounds.hasReserve()) manualReload();
}
void playerWeaponSystem::setRemainAmmoAmount(int newRemainAmmoAmount) {
    if (weaponSettings.remainAmmo == newRemainAmmoAmount) return;
    weaponSettings.remainAmmo = weaponSettings.auxRemainAmmo = newRemainAmmoAmount;
    roundsChanged();
}
void playerWeaponSystem::setMagazineSize(int magazineSize) {
    weaponSettings.ammoPerClip = magazineSize;
    if (weaponsManager) weaponsManager->updateWeaponHUDInfo();
    updateAmmoInfo();
}
void playerWeaponSystem::setOriginalMagazineSize() {
    weaponInfo& rounds = weaponSettings;
    rounds.ammoPerClip = original.ammoPerClip;
    if (const int tooMany = rounds.clipSize - capacity(); tooMany > 0) rounds.clipSize -= receiveRounds(tooMany);
    setMagazineSize(rounds.ammoPerClip);
}
ref<inventoryManager> playerWeaponSystem::pockets() const { return weaponsManager && isUseRemainAmmoFromInventoryActive() ? weaponsManager->playerInventoryManager : nullptr; }
int playerWeaponSystem::roomForRounds() { return hasAmmoLimit() ? std::max(weaponSettings.ammoLimit - weaponSettings.remainAmmo, 0) : std::numeric_limits<int>::max(); }
int playerWeaponSystem::receiveRounds(int amount) {
    if (amount < 1) return 0;
    if (!pockets()) {
        getAmmo(amount);
        return amount;
    }
    const int taken = std::max(pockets()->tryToPickUpObjectByName(weaponSettings.ammoName, amount), 0);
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
    if (usesRounds()) roundsLoaded(weaponSettings.refillOne(capacity()));
}
void playerWeaponSystem::manualReload() {
    if (!reloading && weaponSettings.weaponUsesAmmo && weaponSettings.clipSize < capacity()) reloadWeapon();
}
void playerWeaponSystem::reloadWeapon() {
    reloadRoutine.stop();
    reloadRoutine = waitToReload();
}
void playerWeaponSystem::stopReloadAction() {
    reloadRoutine.stop();
    checkRemainAmmo();
    if (weaponHasAnimation && weaponSettings.useReloadAnimation && canUseReloadAnimation() && weaponAnimation) weaponAnimation->rewind();
}
bool playerWeaponSystem::canUseReloadAnimation() const {
    return isFirstPersonActive() ? weaponSettings.useReloadOnFirstPerson : weaponSettings.useReloadOnThirdPerson;
}

/// However it has ended: trigger and hands are free again, unless an act has them, whose end says so itself.
void playerWeaponSystem::reloadIsOver() {
    pull(triggers::free);
    placeMagazineInPlayerHand(false);
    if (reloadingWithAnimationActive && IKWeaponManager && weaponsManager && !weaponsManager->isActionActiveInPlayer()) IKWeaponManager->setReloadingWithAnimationActiveState(false);
}
routine playerWeaponSystem::waitToReload() {
    struct holdingTrigger : whileRunning {
        explicit holdingTrigger(playerWeaponSystem& w) : whileRunning(w.reloading, w.reloadRoutine), weapon(w) { w.pull(triggers::reloading); }
        ~holdingTrigger() { if (isLatest()) weapon.reloadIsOver(); }
        playerWeaponSystem& weapon;
    };
    const weaponInfo& how = weaponSettings;
    const bool isFirst = isFirstPersonActive();

    pull(triggers::free);                               // ends a burst or a lock
    if (!how.hasReserve()) {
        playWeaponSoundEffect(false);
        co_return;
    }
    const holdingTrigger holds(*this);
    if (isFirst ? how.usePreReloadDelayFirstPerson : how.usePreReloadDelayThirdPerson) {
        const float wait = isFirst ? how.preReloadDelayFirstPerson : how.preReloadDelayThirdPerson;
        co_await seconds(wait);
    }
    if (isFirst && IKWeaponManager) IKWeaponManager->reloadWeaponFirstPerson();
    if (how.useReloadEvent && (isFirst ? how.useReloadEventFirstPerson : how.useReloadEventThirdPerson)) {
        if (isFirst) (usingDualWeapon ? how.reloadDualWeaponFirstPersonEvent : how.reloadSingleWeaponFirstPersonEvent)();
        else (usingDualWeapon ? how.reloadDualWeaponThirdPersonEvent : how.reloadSingleWeaponThirdPersonEvent)();
    }
    if (how.dropClipWhenReload && (isFirst ? how.dropClipWhenReloadFirstPerson : how.dropClipWhenReloadThirdPerson)) {
        const float wait = isFirst ? how.delayDropClipWhenReloadFirstPerson : how.delayDropClipWhenReloadThirdPerson;
        co_await seconds(wait);
        dropMagazine();
    }
    if (how.createShellsOnReload) {
        const float wait = isFirst ? how.createShellsOnReloadDelayFirstPerson : how.createShellsOnReloadDelayThirdPerson;
        co_await seconds(wait);
        createShells();
    }
    if (isFirst ? how.useReloadDelayFirstPerson : how.useReloadDelayThirdPerson) {
        const float wait = isFirst ? how.reloadDelayFirstPerson : how.reloadDelayThirdPerson;
        co_await seconds(wait);
    }
    if (how.useReloadAnimation && canUseReloadAnimation() && weaponHasAnimation && weaponAnimation) {
        weaponAnimation->setSpeed(how.reloadAnimationName, how.reloadAnimationSpeed);
        weaponAnimation->play(how.reloadAnimationName);
    }
    if (how.reloadSoundEffect) playSound(how.reloadSoundEffect);
    const float wait = isFirst ? how.reloadTimeFirstPerson : how.reloadTimeThirdPerson;
    co_await seconds(wait);
    checkRemainAmmo();
}

void playerWeaponSystem::placeMagazineInPlayerHand(bool state) {
    if (!weaponSettings.clipModel) return;
    if (!currentMagazine && state) currentMagazine = world().copy(weaponSettings.magazineInHandSceneObject);
    if (!currentMagazine) return;
    currentMagazine->setActive(state);
    if (state && IKWeaponManager) IKWeaponManager->placeMagazineInPlayerHand(&currentMagazine->transform, weaponSettings.magazineInHandTransform);
}
