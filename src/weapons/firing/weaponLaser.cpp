#include "weapons/firing/weaponLaser.h"
#include "blocks/aimRay.h"
#include "damage/applyDamage.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/lineDrawer.h"
#include "weapons/firing/inside/shot.h"

void weaponLaser::created() {
    laser::created();
    run(laserAnimation());
    ++reflactionLimit;
    if (lRenderer) lRenderer->setPointCount(0);
    if (hitSmoke) hitSmoke->transform.setFollowsParent(false);      // it stays where it rises
}
void weaponLaser::setWeaponLaserState(bool state) {
    if (reloading) state = false;
    if (state && !weaponLaserEnabled) lastTimeLaserActive.set();
    if (state && weaponManager) rounds.begin(*weaponManager);
    weaponLaserEnabled = state;
    if (laserLight) laserLight->setActive(state);
    if (state) return;
    if (lRenderer) lRenderer->setPointCount(0);
    hideHit();
}
void weaponLaser::frame() {
    if (!weaponManager) return;
    if (reloading) reloading = !supply::isBack(*weaponManager);
    if (weaponLaserEnabled && !rounds.isWanted(*weaponManager)) disableWeaponLaser();
    if (!weaponLaserEnabled) return;
    if (!rounds.spend(*weaponManager, useEnergyRate, amountEnergyUsed)) {
        disableWeaponLaser();
        reloading = true;
        return;
    }
    playWeaponSoundEffect();
    const auto eye = weaponManager->getMainCameraTransform();
    if (!eye || !lRenderer) return;
    const ray view = aimRay(*eye, object().transform.position());
    canDamage = isDamageDue();
    lasertype == laserType::simple ? shine(view) : bounce(view);
}
void weaponLaser::playWeaponSoundEffect() {
    if (!mainAudioSource || !lastTimeSoundPlayed.isOver(playSoundRate)) return;
    lastTimeSoundPlayed.set();
    mainAudioSource->playOnce(laserEffect);
}
bool weaponLaser::meet(const ray& way, rayHit& hit) {
    if (!castShot(way, weaponManager->playerControllerSceneObject, hit, endless, layer)) return false;
    laserDistance = hit.distance;
    return true;
}
// It is drawn first: what it burns may blow up and switch it off.
void weaponLaser::shine(const ray& view) {
    animateLaser();
    rayHit hit;
    if (!meet(view, hit)) return shineIntoTheOpen();
    object().transform.lookAt(hit.point);
    showHit(hit);
    lRenderer->setPoints({object().transform.position(), hit.point});
    damageTarget(hit.object, view.direction, hit.point);
}
void weaponLaser::bounce(ray way) {
    reflactionLimit = std::max(reflactionLimit, 1);
    lRenderer->setPoints({object().transform.position()});
    std::vector<std::pair<rayHit, vector3>> met;        // and on which way
    rayHit hit;
    while (static_cast<int>(met.size()) < reflactionLimit && meet(way, hit)) {
        met.emplace_back(hit, way.direction);
        lRenderer->points.push_back(hit.point);
        way = {hit.point + hit.normal * 0.001f, reflected(way.direction, hit.normal)};
    }
    if (met.empty()) return shineIntoTheOpen();
    if (static_cast<int>(met.size()) == reflactionLimit) showHit(hit);
    else hideHit();
    for (const auto& [touched, direction] : met)
        if (weaponLaserEnabled) damageTarget(touched.object, direction, touched.point);
}
void weaponLaser::shineIntoTheOpen() {
    transform& own = object().transform;
    own.setRotation(weaponManager->getMainCameraTransform()->rotation());
    hideHit();
    laserDistance = 1000;
    lRenderer->setPoints({own.position(), own.position() + own.forward() * laserDistance});
}
void weaponLaser::showHit(const rayHit& hit) {
    const transform& own = object().transform;
    if (hitSparks) {
        hitSparks->setActive(true);
        hitSparks->transform.setPose(hit.point, rotation::looking(hit.normal, own.up()));
    }
    if (!hitSmoke) return;
    hitSmoke->setActive(true);
    hitSmoke->transform.setPose(hit.point - own.forward() * 0.02f, {});
}
void weaponLaser::hideHit() {
    if (hitSparks) hitSparks->setActive(false);
    if (hitSmoke) hitSmoke->setActive(false);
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
void weaponLaser::setLaserInfo(laserType type, ref<sceneObject> laserObject, vector3 hitPosition) {
    currentLaser = laserObject;
    laserHitPosition = hitPosition;
    if (!currentLaserRenderer && laserObject) currentLaserRenderer = laserObject->get<::lineDrawer>();
    setColor();
    lasertype = type;
}
void weaponLaser::setColor() {
    const auto from = currentLaserRenderer ? currentLaserRenderer->ownMaterial() : ref<material>(), to = mainRenderer ? mainRenderer->ownMaterial() : ref<material>();
    if (from && to && from->has("_TintColor")) to->setColor("_TintColor", from->color("_TintColor"));
}
