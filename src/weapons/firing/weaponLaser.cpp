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
    if (state && !weaponLaserEnabled) lastTimeLaserActive.set();
    if (state && weaponManager) rounds.begin(*weaponManager);
    weaponLaserEnabled = state;
    if (state) object().setActive(true);                // a beam that was led on has put it out
    if (laserLight) laserLight->setActive(state);
    if (state) return;
    if (lRenderer) lRenderer->setPointCount(0);
    hideHit();
}
void weaponLaser::frame() {
    if (!weaponManager) return;
    if (!rounds.serves(*weaponManager, weaponLaserEnabled, reloading, useEnergyRate, amountEnergyUsed)) {
        if (weaponLaserEnabled) disableWeaponLaser();
        return;
    }
    playWeaponSoundEffect();
    canDamage = isDamageDue();
    shineFrom(weaponManager->getMainCameraTransform(), weaponManager->playerControllerSceneObject);
}
void weaponLaser::playWeaponSoundEffect() {
    if (!mainAudioSource || !lastTimeSoundPlayed.isOver(playSoundRate)) return;
    lastTimeSoundPlayed.set();
    mainAudioSource->playOnce(laserEffect);
}
bool weaponLaser::isDamageDue() const {
    return !useMinTimeToUseLaserDamageRate || !lastTimeLaserActive.isOver(minTimeToUseLaserDamageRate) || lastTimeLaserDamage.isOver(laserDamageRate);
}
void weaponLaser::damageTarget(ref<sceneObject> target, vector3 direction, vector3 point) {
    if (!canDamage || !target) return;
    lastTimeLaserDamage.setToBeat(laserDamageRate);
    const weaponInfo& settings = weaponManager->weaponSettings;
    applyDamage::checkHealth(target, {.damageAmount = laserDamage, .fromDirection = -direction, .damagePosition = point,
        .attacker = weaponManager->playerControllerSceneObject, .projectile = &object(),
        .damageConstant = true, .searchClosestWeakSpot = true, .ignoreShield = settings.ignoreShield, .damageTypeID = settings.damageTypeID});
}
