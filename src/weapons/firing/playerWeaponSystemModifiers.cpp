#include "weapons/firing/playerWeaponSystem.h"

// What attachments, skills and abilities have changed goes back to what the set-up found.

void playerWeaponSystem::setOriginalAutomaticFireMode() { weaponSettings.automatic = originalSettings.automatic; }

void playerWeaponSystem::setOriginalFireRate() { weaponSettings.fireRate = originalSettings.fireRate; }

void playerWeaponSystem::setOriginalProjectileDamage() { weaponSettings.projectileDamage = originalSettings.projectileDamage; }

void playerWeaponSystem::setOriginalBurstMode() { setBurstModeState(originalSettings.useBurst); }

void playerWeaponSystem::setOriginalSpreadState() { weaponSettings.useProjectileSpread = originalSettings.useProjectileSpread; }

void playerWeaponSystem::setOriginalExplosiveAmmoState() { weaponSettings.isExplosive = originalSettings.isExplosive; }

void playerWeaponSystem::setOriginalDamageOverTimeAmmoState() {
    weaponSettings.damageTargetOverTime = originalSettings.damageTargetOverTime;
}

void playerWeaponSystem::setOriginalRemoveDamageOverTimeAmmoState() {
    setRemoveDamageOverTimeAmmoState(originalSettings.removeDamageOverTimeState);
}

void playerWeaponSystem::setOriginalSedateAmmoState() { setSedateAmmoState(originalSettings.sedateCharacters); }

void playerWeaponSystem::setOriginalPushCharacterState() { weaponSettings.pushCharacter = originalSettings.pushCharacter; }

void playerWeaponSystem::setOriginalWeaponProjectile() { weaponProjectile = originalWeaponProjectile; }

void playerWeaponSystem::setOriginalProjectileWithAbilityValue() {
    weaponSettings.projectileWithAbility = originalSettings.projectileWithAbility;
}

void playerWeaponSystem::setProjectileDamageMultiplier(float multiplier) {
    weaponSettings.projectileDamage = originalSettings.projectileDamage * multiplier;
}

void playerWeaponSystem::setBurstModeState(bool state) {
    weaponSettings.useBurst = state;
    weaponSettings.automatic = state || originalSettings.automatic;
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
void playerWeaponSystem::resetAmmoState(bool isHarmless) {
    weaponSettings.projectileDamage = isHarmless ? 0 : originalSettings.projectileDamage;
    weaponSettings.isExplosive = !isHarmless && originalSettings.isExplosive;
    weaponSettings.damageTargetOverTime = !isHarmless && originalSettings.damageTargetOverTime;
}

void playerWeaponSystem::setNumberKey(int newNumberKey) {
    if (originalNumberKey == -1) originalNumberKey = weaponSettings.numberKey;
    weaponSettings.numberKey = newNumberKey;
}
