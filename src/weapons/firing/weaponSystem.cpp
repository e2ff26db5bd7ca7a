#include "weapons/firing/weaponSystem.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "weapons/firing/shot.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/thrown/launchTrayectory.h"

void weaponSystem::created() {
    weaponsEffectsSource = object().get<soundSource>();
    weaponAnimation = object().get<clipPlayer>();
    parable = object().getBelow<launchTrayectory>(true);
    simpleFiringComponent::created();
}

void weaponSystem::getWeaponComponents(ref<playerWeaponsManager> newPlayerWeaponsManager) {
    weaponsManager = newPlayerWeaponsManager;
    assignCharacterParts(&weaponsManager->object());
    if (!parable) return;
    parable->character = &weaponsManager->object().transform;
    if (mainCameraTransform) parable->setMainCameraTransform(mainCameraTransform);
}

void weaponSystem::setUsingWeaponState(bool state) {
    usingWeapon = state;
    if (!isOnCurrentWeapon()) return;
    weaponsManager->setAttachmentPanelState(state);
    weaponsManager->setAttachmentIcon(weaponSettings.weaponIconHUD);
    if (!state) return;
    weaponSettings.clipSizeText = weaponsManager->attachmentAmmoText;
    updateAmmoDisplay();
}

/// There is one panel, for what is fitted to the weapon in use.
bool weaponSystem::isOnCurrentWeapon() const { return weaponsManager && (!IKWeaponManager || IKWeaponManager->currentWeapon); }

void weaponSystem::updateAmmoDisplay() {
    if (usingWeapon && isOnCurrentWeapon()) weaponsManager->setAttachmentPanelAmmoText(std::to_string(weaponSettings.clipSize));
}

void weaponSystem::getAndUpdateAmmo(int amount) {
    getAmmo(amount);
    updateAmmoDisplay();
}

// The trigger
bool weaponSystem::canUseTrigger() {
    if (!weaponsManager || !weaponsManager->canUseWeaponsInput()) return false;
    checkCarryAndAimStates();
    return isRaised() && weaponsManager->cursorLocked;
}

void weaponSystem::inputShootWeaponOnPressDown() {
    if (canUseTrigger() && (!weaponSettings.automatic || weaponSettings.useBurst)) shootWeapon(true);
}

void weaponSystem::inputShootWeaponOnPress() {
    if (canUseTrigger() && weaponSettings.automatic && !weaponSettings.useBurst) shootWeapon(true);
}

void weaponSystem::inputShootWeaponOnPressUp() {
    if (canUseTrigger() && !weaponsManager->playerIsBusy()) return shootWeapon(false);
    if (isRaised()) checkWeaponAbility(false);  // a release counts at any time
    letGo();
    if (weaponsManager) weaponsManager->setShootingState(false);
}

void weaponSystem::shootWeapon(bool shootAtKeyDown) {
    if (weaponsManager->playerIsBusy()) return;
    const bool isThirdPersonView = !isFirstPersonActive();
    if (!shootAtKeyDown) {
        weaponsManager->setShootingState(false);
        return firingComponent::shootWeapon(isThirdPersonView, false);
    }
    if (trigger == triggerState::burst) return;
    if (IKWeaponManager && IKWeaponManager->cursorHidden) {
        weaponsManager->enableOrDisableGeneralWeaponCursor(true);
        IKWeaponManager->cursorHidden = false;
    }
    weaponsManager->disablePlayerRunningState();
    weaponsManager->setShootingState(!reloading && remainAmmoInClip());
    firingComponent::shootWeapon(isThirdPersonView, true);
    weaponsManager->setLastTimeFired();
}

bool weaponSystem::isFireBlocked() const {
    return reloading || (IKWeaponManager && (!IKWeaponManager->weaponCanFire() || IKWeaponManager->moving));
}

void weaponSystem::recoil(bool isThirdPersonView) {
    if (weaponSettings.shakeUpperBodyWhileShooting)
        weaponsManager->checkShakeUpperBodyRotationRoutine(weaponSettings.shakeAmount, weaponSettings.shakeSpeed);
    if (!IKWeaponManager) return;
    IKWeaponSystem& rig = *IKWeaponManager;
    checkWeaponCameraShake(rig);
    rig.startRecoil(isThirdPersonView);
    rig.setLastTimeMoved();
    rig.setShotCameraNoise();
}

// Each frame
void weaponSystem::frame() {
    if (isOnCurrentWeapon() || (weaponsManager && (carryingWeaponInThirdPerson || carryingWeaponInFirstPerson))) checkCarryAndAimStates();
    if (!isRaised()) {
        if (trigger != triggerState::ready) letGo();  // put away or lowered in the middle of a burst
    } else {
        updateShellsAndReload();
        if (trigger == triggerState::marking && weaponsManager) updateMarks(endless, weaponsManager->targetToDamageLayer);
        if (trigger == triggerState::burst && isPreviousShotOver()) continueBurst();
    }
    checkDroppedShellsRemoval(frameTime());
}

// Its shots
vector3 weaponSystem::setProjectileSpread() const {
    const weaponInfo& info = weaponSettings;
    if (!info.useProjectileSpread) return {};
    if (aimingInFirstPerson && !info.useSpreadAming) return {};
    if (aimingInFirstPerson && info.useLowerSpreadAiming) return randomSpread(info.lowerSpreadAmount);
    if (carryingWeaponInThirdPerson && !info.sameSpreadInThirdPerson) return randomSpread(info.thirdPersonSpreadAmount);
    return randomSpread(carryingWeaponInThirdPerson || carryingWeaponInFirstPerson ? info.spreadAmount : 0);
}

void weaponSystem::adjustShotRequest(shotRequest& request) {
    request.groundNormal = weaponsManager->getCurrentNormal();
    request.spread = [this] { return setProjectileSpread(); };
}

void weaponSystem::adjustProjectileInfo(projectileInfo& info) {
    info.allowDamageForProjectileOwner = false;
    info.projectileDamage = weaponsManager->damageMultiplierStat * (weaponSettings.projectileDamage + weaponsManager->extraDamageStat);
    info.targetToDamageLayer = weaponsManager->targetToDamageLayer;
    info.targetForScorchLayer = weaponsManager->targetForScorchLayer;
}

// Carried and aimed with the weapon that it is mounted on
void weaponSystem::checkCarryAndAimStates() {
    const playerWeaponsManager& weapons = *weaponsManager;
    if ((carryingWeaponInThirdPerson && weapons.carryingWeaponInFirstPerson)
            || (carryingWeaponInFirstPerson && weapons.carryingWeaponInThirdPerson)) {
        if (aimingInThirdPerson || aimingInFirstPerson) setWeaponAimState(false, false);
        setWeaponCarryState(false, false);  // it is put away in one view and drawn in the other
    }
    if (carryingWeaponInThirdPerson != weapons.carryingWeaponInThirdPerson
            || carryingWeaponInFirstPerson != weapons.carryingWeaponInFirstPerson)
        setWeaponCarryState(weapons.carryingWeaponInThirdPerson, weapons.carryingWeaponInFirstPerson);
    if (aimingInThirdPerson != weapons.aimingInThirdPerson || aimingInFirstPerson != weapons.aimingInFirstPerson)
        setWeaponAimState(weapons.aimingInThirdPerson, weapons.aimingInFirstPerson);
}

void weaponSystem::setWeaponCarryState(bool thirdPersonCarry, bool firstPersonCarry) {
    const bool wasInFirstPerson = isSeenInFirstPerson(carryingWeaponInThirdPerson, carryingWeaponInFirstPerson);
    carryingWeaponInThirdPerson = thirdPersonCarry;
    carryingWeaponInFirstPerson = firstPersonCarry;
    checkParableTrayectory(false, firstPersonCarry);
    checkWeaponAbility(false);
    callCarryEvents(thirdPersonCarry, firstPersonCarry, wasInFirstPerson);
}

void weaponSystem::setWeaponAimState(bool thirdPersonAim, bool firstPersonAim) {
    const bool wasInFirstPerson = isSeenInFirstPerson(aimingInThirdPerson, aimingInFirstPerson);
    aimingInThirdPerson = thirdPersonAim;
    aimingInFirstPerson = firstPersonAim;
    const weaponInfo& info = weaponSettings;
    const bool aims = thirdPersonAim || firstPersonAim;
    if (aims && info.isMagazineEmpty() && info.autoReloadWhenClipEmpty) manualReload();
    if (carryingWeaponInFirstPerson) checkParableTrayectory(false, !firstPersonAim);
    if (carryingWeaponInThirdPerson) {
        checkParableTrayectory(thirdPersonAim, false);
        checkWeaponAbility(false);
    }
    if (!aims && !locatedEnemies.empty()) setTriggerState(triggerState::ready);
    callAimEvents(thirdPersonAim, firstPersonAim, wasInFirstPerson);
}

void weaponSystem::checkParableTrayectory(bool usingThirdPerson, bool usingFirstPerson) {
    showOrHideParable(parable, usingThirdPerson, usingFirstPerson);
}
