#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerWeaponSystem::activateWeaponUpdate() {
    if (object().isActiveInScene()) updateRoutine = updateWeaponStateRoutine();
}

void playerWeaponSystem::stopActivateWeaponUpdate() { updateRoutine.stop(); }

/// Its shells are cleared away for a while after it is put away.
routine playerWeaponSystem::updateWeaponStateRoutine() {
    do {
        co_await afterPhysicsStep();
        updateWeaponState();
    } while (currentWeapon || !lastTimeWeaponActive.hasElapsed(5));
}

void playerWeaponSystem::updateWeaponState() {
    const weaponInfo& s = weaponSettings;
    if (aimingInThirdPerson || carryingWeaponInFirstPerson) {
        if (!shellCreated && !s.createShellsOnReload && (!hasFireAnimation() || isFireAnimationOver())) createShells();
        if (isAutomaticReloadDue()) reloadWeapon();
        else if (hasFireAnimation() && !reloading && !(s.weaponUsesAmmo && s.isMagazineEmpty()))
            updateFireAnimation(isAimingWeapon() || !s.playAnimationBackwardOnlyOnAim);
        if (trigger == triggerState::marking) updateMarks(shotRange(), weaponsManager->targetToDamageLayer);
        if (trigger == triggerState::burst && isPreviousShotOver()) continueBurst();
    } else {
        if (trigger == triggerState::burst)
            setTriggerState(triggerState::ready);                          // lowered; the rest must not go off when it is raised again
        if (s.playAnimationBackwardOnlyOnAim) updateFireAnimation(false);  // nor keep the next shot waiting
    }
    checkDroppedShellsRemoval(gameTime().fixedStep);
}

/// Empty, and aimed for a moment already. In first person it may never have been aimed.
bool playerWeaponSystem::needsAutomaticReload() const {
    const weaponInfo& s = weaponSettings;
    const bool wasRaised = carryingWeaponInFirstPerson || lastTimeAimWeapon.isSet();
    const bool isOutOfAmmo = s.weaponUsesAmmo && s.isMagazineEmpty();
    const bool loadsByItself = s.autoReloadWhenClipEmpty || weaponsManager->usedByAI;  // a guard has no key for it
    return isOutOfAmmo && loadsByItself && wasRaised && lastTimeAimWeapon.hasElapsed(0.3);
}

bool playerWeaponSystem::isAutomaticReloadDue() const {
    const bool isWeaponBusy = IKWeaponManager->moving || IKWeaponManager->aimingWeaponInProcess;
    return !reloading && needsAutomaticReload() && weaponSettings.hasReserve() && !isWeaponBusy;
}
