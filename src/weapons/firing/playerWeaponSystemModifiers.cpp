#include "weapons/firing/playerWeaponSystem.h"

// What attachments, skills and abilities have changed goes back to what the set-up found.

void playerWeaponSystem::setOriginalAutomaticFireMode() { weaponSettings.automatic = original.automatic; }

void playerWeaponSystem::setOriginalFireRate() { weaponSettings.fireRate = original.fireRate; }

void playerWeaponSystem::setOriginalProjectileDamage() { weaponSettings.projectileDamage = original.projectileDamage; }

void playerWeaponSystem::setOriginalBurstMode() { setBurstModeState(original.useBurst); }

void playerWeaponSystem::setOriginalSpreadState() { weaponSettings.useProjectileSpread = original.useProjectileSpread; }

void playerWeaponSystem::setOriginalExplosiveAmmoState() { weaponSettings.isExplosive = original.isExplosive; }

void playerWeaponSystem::setOriginalDamageOverTimeAmmoState() { weaponSettings.damageTargetOverTime = original.damageTargetOverTime; }

void playerWeaponSystem::setOriginalRemoveDamageOverTimeAmmoState() {
    setRemoveDamageOverTimeAmmoState(original.removeDamageOverTimeState);
}

void playerWeaponSystem::setOriginalSedateAmmoState() { setSedateAmmoState(original.sedateCharacters); }

void playerWeaponSystem::setOriginalPushCharacterState() { weaponSettings.pushCharacter = original.pushCharacter; }

void playerWeaponSystem::setOriginalWeaponProjectile() { weaponProjectile = originalWeaponProjectile; }

void playerWeaponSystem::setOriginalProjectileWithAbilityValue() { weaponSettings.projectileWithAbility = original.projectileWithAbility; }

void playerWeaponSystem::setProjectileDamageMultiplier(float multiplier) {
    weaponSettings.projectileDamage = original.projectileDamage * multiplier;
}

void playerWeaponSystem::setBurstModeState(bool state) {
    weaponSettings.useBurst = state;
    weaponSettings.automatic = state || original.automatic;
}

void playerWeaponSystem::setRemoveDamageOverTimeAmmoState(bool state) {
    weaponSettings.removeDamageOverTimeState = state;
    resetAmmoState(state);
}

void playerWeaponSystem::setSedateAmmoState(bool state) {
    weaponSettings.sedateCharacters = state;
    resetAmmoState(state);
}

/// Rounds that heal or put to sleep hurt nobody.
void playerWeaponSystem::resetAmmoState(bool state) {
    weaponSettings.projectileDamage = state ? 0 : original.projectileDamage;
    weaponSettings.isExplosive = !state && original.isExplosive;
    weaponSettings.damageTargetOverTime = !state && original.damageTargetOverTime;
}

void playerWeaponSystem::setNumberKey(int newNumberKey) {
    if (originalNumberKey == -1) originalNumberKey = weaponSettings.numberKey;
    weaponSettings.numberKey = newNumberKey;
}
