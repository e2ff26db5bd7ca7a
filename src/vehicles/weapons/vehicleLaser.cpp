/*
 * Draws a beam from the gun to what the camera looks at and hurts what it meets at a steady rate.
 * changeLaserState switches it and notes the driver, who is named as the attacker; beforeDrawing
 * then aims, draws and damages anew for each picture, as long as there is a camera and time
 * passes.
 */
#include "vehicles/weapons/vehicleLaser.h"
#include "blocks/aimRay.h"
#include "damage/applyDamage.h"
#include "platform/graphics/lineDrawer.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "weapons/firing/shot.h"

void vehicleLaser::created() {
    laser::created();
    changeLaserState(false);
}

void vehicleLaser::changeLaserState(bool state) {
    laserActive = state;
    if (lRenderer) lRenderer->setEnabled(state);
    if (!state) return updateHitEffects(hitSparks, hitParticles, nullptr);
    run(laserAnimation());
    // Forgets the last beam's damage time, so that its rhythm does not carry over into this one.
    lastTimeDamageActive.clear();
    currentDriver = vehicleHUD ? vehicleHUD->driver() : nullptr;
}

void vehicleLaser::beforeDrawing() {
    const auto eye = laserActive && vehicleCameraManager ? vehicleCameraManager->getCurrentCameraTransform() : nullptr;
    if (!eye || frameTime() <= 0) return;
    transform& ownTransform = object().transform;
    const ref<sceneObject> vehicle = vehicleHUD ? &vehicleHUD->object() : nullptr;
    rayHit hit;
    const bool hasHit = castLineOfFire(aimRay(*eye, ownTransform.position()), vehicle, hit, endless, layer);
    if (hasHit) {
        ownTransform.lookAt(hit.point);
        laserDistance = hit.distance;
    } else {
        // With nothing hit, the beam runs 1000 units along the camera's view.
        laserDistance = 1000;
        ownTransform.setRotation(rotation::looking(eye->forward(), ownTransform.up()));
    }
    // The last value grows with distance: 50 units away it is 1.
    updateHitEffects(hitSparks, hitParticles, hasHit ? &hit : nullptr, laserDistance * 0.02f);
    if (lRenderer)
        lRenderer->setPoints({ownTransform.position(),
                hasHit ? hit.point : ownTransform.position() + ownTransform.forward() * laserDistance});
    animateLaser();
    if (!hasHit || !lastTimeDamageActive.hasElapsed(laserDamageRate)) return;
    lastTimeDamageActive.advanceToDueTime(laserDamageRate);
    // The damage position lies 0.25 behind the surface, against its normal: a wall at x = 10 that
    // faces -x gives x = 10.25.
    applyDamage::checkHealth(hit.object,
            {.damageAmount = laserDamage,
                    .fromDirection = -ownTransform.forward(),
                    .damagePosition = hit.point - hit.normal * 0.25f,
                    .attacker = currentDriver,
                    .projectile = &object(),
                    .damageConstant = true,
                    .searchClosestWeakSpot = true,
                    .ignoreShield = ignoreShield,
                    .damageTypeID = damageTypeID});  // it may end the beam
}
