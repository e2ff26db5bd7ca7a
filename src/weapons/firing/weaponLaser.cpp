#include "weapons/firing/weaponLaser.h"
#include "damage/applyDamage.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/lineDrawer.h"

void weaponLaser::created() {
    guidedLaser::created();
    run(laserAnimation());
    ++reflactionLimit;
    if (lRenderer) lRenderer->setPointCount(0);
}

void weaponLaser::setWeaponLaserState(bool state) {
    if (reloading) state = false;
    if (state && !weaponLaserEnabled) lastTimeLaserActive.setToNow();
    if (state && weaponManager) ammoUse.begin(*weaponManager);
    weaponLaserEnabled = state;
    if (state) object().setActive(true);  // `laserConnector::tryLink` puts it out
    if (laserLight) laserLight->setActive(state);
    if (state) return;
    if (lRenderer) lRenderer->setPointCount(0);
    hideHitEffects();
}

void weaponLaser::frame() {
    if (!weaponManager) return;
    if (!ammoUse.tryContinue(*weaponManager, weaponLaserEnabled, reloading, useEnergyRate, amountEnergyUsed)) {
        if (weaponLaserEnabled) disableWeaponLaser();
        return;
    }
    playWeaponSoundEffect();
    canDamage = burnsSteadily() || lastTimeLaserDamage.hasElapsed(laserDamageRate);
    fireBeam(weaponManager->getMainCameraTransform(), weaponManager->playerControllerSceneObject);
}

void weaponLaser::playWeaponSoundEffect() {
    if (!mainAudioSource || !lastTimeSoundPlayed.hasElapsed(playSoundRate)) return;
    lastTimeSoundPlayed.setToNow();
    mainAudioSource->playOnce(laserEffect);
}

bool weaponLaser::burnsSteadily() const {
    return !useMinTimeToUseLaserDamageRate || !lastTimeLaserActive.hasElapsed(minTimeToUseLaserDamageRate);
}

void weaponLaser::damageTarget(ref<sceneObject> target, vector3 direction, vector3 point) {
    if (!canDamage || !target) return;
    lastTimeLaserDamage.advanceToDueTime(laserDamageRate);
    const weaponInfo& settings = weaponManager->weaponSettings;
    applyDamage::checkHealth(target,
            {.damageAmount = burnsSteadily() ? damageThisFrame(laserDamage) : laserDamage,
                    .fromDirection = -direction,
                    .damagePosition = point,
                    .attacker = weaponManager->playerControllerSceneObject,
                    .projectile = &object(),
                    .damageConstant = true,
                    .searchClosestWeakSpot = true,
                    .ignoreShield = settings.ignoreShield,
                    .damageTypeID = settings.damageTypeID});
}
