#include "weapons/manager/weaponModifiers.h"
#include "weapons/firing/playerWeaponSystem.h"

void weaponModifiers::setNumberKey(int newNumberKey) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setNumberKey(newNumberKey);
}

void weaponModifiers::setMagazineSize(int magazineSize) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setMagazineSize(magazineSize);
}

void weaponModifiers::setOriginalMagazineSize() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalMagazineSize();
}

void weaponModifiers::setSilencerState(bool state) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setSilencerState(state);
}

void weaponModifiers::setAutomaticFireMode(bool state) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setAutomaticFireMode(state);
}

void weaponModifiers::setOriginalAutomaticFireMode() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalAutomaticFireMode();
}

void weaponModifiers::setFireRate(float newFireRate) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setFireRate(newFireRate);
}

void weaponModifiers::setOriginalFireRate() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalFireRate();
}

void weaponModifiers::setProjectileDamage(float newDamage) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setProjectileDamage(newDamage);
}

void weaponModifiers::setOriginalProjectileDamage() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalProjectileDamage();
}

void weaponModifiers::setBurstModeState(bool state) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setBurstModeState(state);
}

void weaponModifiers::setOriginalBurstMode() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalBurstMode();
}

void weaponModifiers::setUsingSightState(bool state) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setUsingSightState(state);
}

void weaponModifiers::setProjectileDamageMultiplier(float multiplier) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setProjectileDamageMultiplier(multiplier);
}

void weaponModifiers::setSpreadState(bool state) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setSpreadState(state);
}

void weaponModifiers::setOriginalSpreadState() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalSpreadState();
}

void weaponModifiers::setExplosiveAmmoState(bool state) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setExplosiveAmmoState(state);
}

void weaponModifiers::setOriginalExplosiveAmmoState() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalExplosiveAmmoState();
}

void weaponModifiers::setDamageOverTimeAmmoState(bool state) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setDamageOverTimeAmmoState(state);
}

void weaponModifiers::setOriginalDamageOverTimeAmmoState() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalDamageOverTimeAmmoState();
}

void weaponModifiers::setRemoveDamageOverTimeAmmoState(bool state) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setRemoveDamageOverTimeAmmoState(state);
}

void weaponModifiers::setOriginalRemoveDamageOverTimeAmmoState() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalRemoveDamageOverTimeAmmoState();
}

void weaponModifiers::setSedateAmmoState(bool state) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setSedateAmmoState(state);
}

void weaponModifiers::setOriginalSedateAmmoState() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalSedateAmmoState();
}

void weaponModifiers::setPushCharacterState(bool state) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setPushCharacterState(state);
}

void weaponModifiers::setOriginalPushCharacterState() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalPushCharacterState();
}

void weaponModifiers::setNewWeaponProjectile(ref<sceneObject> newProjectile) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setNewWeaponProjectile(newProjectile);
}

void weaponModifiers::setOriginalWeaponProjectile() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalWeaponProjectile();
}

void weaponModifiers::setProjectileWithAbilityState(bool newValue) {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setProjectileWithAbilityState(newValue);
}

void weaponModifiers::setOriginalProjectileWithAbilityValue() {
    if (currentWeaponSystemWithAttachment) currentWeaponSystemWithAttachment->setOriginalProjectileWithAbilityValue();
}
