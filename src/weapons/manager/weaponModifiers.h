#pragma once
#include "platform/scene/component.h"

class playerWeaponSystem;

/// What changes a character's firearms without touching them: attachments, which act on one weapon, and stats, which act on all.
struct weaponModifiers {
    float damageMultiplierStat = 1, extraDamageStat = 0;
    float spreadMultiplierStat = 1, fireRateMultiplierStat = 1;  ///< The latter: of the time between two shots.
    float extraReloadSpeedStat = 1;
    int magazineExtraSizeStat = 0;

    // Events of attachments call these. They change the weapon that the attachment has named before, and nothing without one.
    ref<playerWeaponSystem> currentWeaponSystemWithAttachment;

    void setCurrentWeaponSystemWithAttachment(ref<playerWeaponSystem> weaponToConfigure) {
        currentWeaponSystemWithAttachment = weaponToConfigure;
    }

    void setNumberKey(int newNumberKey);
    void setMagazineSize(int magazineSize);
    void setOriginalMagazineSize();
    void setSilencerState(bool state);
    void setAutomaticFireMode(bool state);
    void setOriginalAutomaticFireMode();
    void setFireRate(float newFireRate);
    void setOriginalFireRate();
    void setProjectileDamage(float newDamage);
    void setOriginalProjectileDamage();
    void setBurstModeState(bool state);
    void setOriginalBurstMode();
    void setUsingSightState(bool state);
    void setProjectileDamageMultiplier(float multiplier);
    void setSpreadState(bool state);
    void setOriginalSpreadState();
    void setExplosiveAmmoState(bool state);
    void setOriginalExplosiveAmmoState();
    void setDamageOverTimeAmmoState(bool state);
    void setOriginalDamageOverTimeAmmoState();
    void setRemoveDamageOverTimeAmmoState(bool state);
    void setOriginalRemoveDamageOverTimeAmmoState();
    void setSedateAmmoState(bool state);
    void setOriginalSedateAmmoState();
    void setPushCharacterState(bool state);
    void setOriginalPushCharacterState();
    void setNewWeaponProjectile(ref<sceneObject> newProjectile);
    void setOriginalWeaponProjectile();
    void setProjectileWithAbilityState(bool newValue);
    void setOriginalProjectileWithAbilityValue();

    // Stats of the character call these
    float getDamageMultiplierStat() const { return damageMultiplierStat; }

    void weaponStatIncreaseDamageMultiplierStat(float extraValue) { damageMultiplierStat += extraValue; }

    void initializeDamageMultiplierStatAmount(float newValue) { damageMultiplierStat = newValue; }

    float getExtraDamageStat() const { return extraDamageStat; }

    void weaponStatIncreaseExtraDamageStat(float extraValue) { extraDamageStat += extraValue; }

    void initializeExtraDamageStatAmount(float newValue) { extraDamageStat = newValue; }

    float getSpreadMultiplierStat() const { return spreadMultiplierStat; }

    void weaponStatDecreaseSpreadMultiplierStat(float extraValue) { spreadMultiplierStat -= extraValue; }

    void initializeSpreadMultiplierStatAmount(float newValue) { spreadMultiplierStat = newValue; }

    float getFireRateMultiplierStat() const { return fireRateMultiplierStat; }

    void weaponStatIncreaseFireRateMultiplierStat(float extraValue) { fireRateMultiplierStat += extraValue; }

    void initializeFireRateMultiplierStatAmount(float newValue) { fireRateMultiplierStat = newValue; }

    float getExtraReloadSpeedStat() const { return extraReloadSpeedStat; }

    void weaponStatIncreaseExtraReloadSpeedStat(float extraValue) { extraReloadSpeedStat += extraValue; }

    void initializeExtraReloadSpeedStatAmount(float newValue) { extraReloadSpeedStat = newValue; }

    int getMagazineExtraSizeStat() const { return magazineExtraSizeStat; }

    void weaponStatIncreaseMagazineExtraSizeStat(float extraValue) { magazineExtraSizeStat += static_cast<int>(extraValue); }

    void initializeMagazineExtraSizeStatAmount(float newValue) { magazineExtraSizeStat = static_cast<int>(newValue); }
};
