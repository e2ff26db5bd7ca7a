#include "devices/lasers/laserPlayer.h"
#include "camera/playerCamera.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"

void laserPlayer::start() {
    run(laserAnimation());
    if (!isReflectionLimitSet) ++reflactionLimit;
    const auto parts = object().getAbove<playerComponentsManager>();
    if (!player && parts) player = &parts->object();
    const auto rig = partOf(player, &playerComponentsManager::mainPlayerCamera);
    if (!mainCameraTransform && rig) mainCameraTransform = rig->getCameraTransform();
}

void laserPlayer::setReflections(int bounces) {
    reflactionLimit = bounces + 1;
    isReflectionLimitSet = true;
}

void laserPlayer::setLaserInfo(laserType type, ref<sceneObject> laserObject, vector3 hitPosition) {
    guidedLaser::setLaserInfo(type, laserObject, hitPosition);
    object().transform.setPosition(hitPosition);
}

// a paused game hurts nobody
void laserPlayer::frame() {
    if (frameTime() > 0) fireBeam(mainCameraTransform, player);
}

void laserPlayer::burn(const ref<sceneObject>& target, vector3 direction, vector3 point) {
    if (!object().isActiveInScene()) return;  // it was led on
    applyDamage::checkHealth(target,
            {.damageAmount = damageThisFrame(laserDamage),
                    .fromDirection = -direction,
                    .damagePosition = point,
                    .attacker = player,
                    .projectile = &object(),
                    .damageConstant = true,
                    .searchClosestWeakSpot = true,
                    .ignoreShield = ignoreShield,
                    .damageTypeID = damageTypeID});
}
