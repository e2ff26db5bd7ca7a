#include "devices/lasers/simpleLaser.h"
#include "blocks/getFrom.h"
#include "camera/playerCamera.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"

void simpleLaser::setLaserEnabledState(bool state) {
    switchLaser(state);
    lastTimeDamageApplied.clear();
}

void simpleLaser::beforeDrawing() {
    if (!laserEnabled) return;
    animateLaser();
    const bool followsCamera = laserCanBeUsed && mainCameraTransform;
    const auto rig = followsCamera ? mainCameraTransform->object().getAbove<playerCamera>() : nullptr;
    const ref<sceneObject> bearer = rig ? rig->getPlayerControllerSceneObject() : nullptr;
    updateAimDirection(bearer);
    if (!followsCamera) hitPointCameraDirection = object().transform.forward();
    updateBeam(bearer, useForwardDirection, followsCamera);
    callRemoteEvents();
}

void simpleLaser::callRemoteEvents() {
    if (std::exchange(lastSurfaceDetected, objectDetectedByLaser) == objectDetectedByLaser || !useRemoteEventOnObjectsFound) return;
    remoteEventSystem::callEvents(getFrom<remoteEventSystem>(objectDetectedByLaser), remoteEventNameList);
}

/// What it touched in the last picture; a paused game hurts nobody.
void simpleLaser::frame() {
    if (!laserEnabled || !applyDamageActive || !hittingSurface || frameTime() == 0) return;
    if (!lastTimeDamageApplied.hasElapsed(applyDamageRate)) return;
    lastTimeDamageApplied.advanceToDueTime(applyDamageRate);
    const float damage = applyDamageRate > 0 ? damageAmount : damageThisFrame(damageAmount);
    applyDamage::checkHealth(lastObjectDetected,
            {.damageAmount = damage,
                    .fromDirection = -object().transform.forward(),
                    .damagePosition = hitPointPosition,
                    .attacker = &object(),
                    .projectile = &object(),
                    .damageConstant = true,
                    .searchClosestWeakSpot = true,
                    .ignoreShield = ignoreShield,
                    .damageTypeID = damageTypeID});
}
