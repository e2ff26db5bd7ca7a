#include "devices/lasers/aimedLaser.h"
#include "blocks/aimRay.h"
#include "devices/lasers/passThroughBeam.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/physics/queries.h"
#include "weapons/attachments/laserDotOnScreenSystem.h"

void aimedLaser::created() {
    laser::created();
    mountedRotation = object().transform.localRotation();
}

void aimedLaser::switchLaser(bool state) {
    laserEnabled = state;
    if (lRenderer) lRenderer->setEnabled(state);
    object().transform.setLocalRotation(mountedRotation);
    if (!state) hideDot();
}

void aimedLaser::updateAimDirection(const ref<sceneObject>& bearer) {
    transform& ownTransform = object().transform;
    objectDetectedByCamera = nullptr;
    if (!laserCanBeUsed || !mainCameraTransform) {
        if (sameObjectFound) easeToMountedRotation();
        return;
    }
    const ray view = aimRay(*mainCameraTransform, ownTransform.position());
    rayHit cameraHit;
    hitPointCameraDirection = view.direction;
    if (castBeam(view, bearer, cameraHit, endless, layer)) {
        objectDetectedByCamera = cameraHit.object;
        hitPointCameraDirection = normalized(cameraHit.point - ownTransform.position());
    }
    if (sameObjectFound)
        ownTransform.setRotation(slerp(ownTransform.rotation(), rotation::looking(hitPointCameraDirection),
                frameTime() * laserRotationSpeed));
}

void aimedLaser::easeToMountedRotation() {
    transform& ownTransform = object().transform;
    ownTransform.setLocalRotation(slerp(ownTransform.localRotation(), mountedRotation, frameTime() * laserRotationSpeed));
}

void aimedLaser::updateBeam(const ref<sceneObject>& bearer, bool followsOwnAxis, bool requiresSameTarget) {
    const transform& ownTransform = object().transform;
    const vector3 from = ownTransform.position();
    rayHit hit, aimHit;
    hittingSurface = castBeam({from, followsOwnAxis ? ownTransform.forward() : hitPointCameraDirection}, bearer, hit, endless, layer);
    if (hittingSurface) hitPointPosition = hit.point + (offsetReference ? scaled(offsetReference->up(), hitPointOffset) : vector3{});
    if (std::exchange(lastObjectDetected, hit.object) != hit.object && hit.object && sendMessageOnContact) onNewTarget();
    if (!laserEnabled) return;  // what it met may have switched it off
    objectDetectedByLaser = castBeam({from, hitPointCameraDirection}, bearer, aimHit, endless, layer) ? aimHit.object : nullptr;
    sameObjectFound = !requiresSameTarget || objectDetectedByCamera == objectDetectedByLaser;
    if (!sameObjectFound) {
        hittingSurface = false;
        easeToMountedRotation();
    }
    laserDistance = hittingSurface ? hit.distance : 1000;
    const transform& aimOrigin = laserCanBeUsed && mainCameraTransform ? *mainCameraTransform : ownTransform;
    if (lRenderer)
        lRenderer->setPoints({from, hittingSurface ? hitPointPosition : aimOrigin.position() + aimOrigin.forward() * laserDistance});
    hittingSurface ? showDot(hit.normal) : hideDot();
}

// Its dot

void aimedLaser::showDot(vector3 normal) {
    if (!useLaserDot) return;
    laserDotActive = true;
    if (!useLaserDotIconOnScreen) {
        if (laserDot) placeDot(normal);
        return;
    }
    if (!mainLaserDotOnScreenSystem) return;
    if (!mainLaserDotOnScreenSystem->laserDotActive) mainLaserDotOnScreenSystem->setLasetDotIconActiveState(true);
    mainLaserDotOnScreenSystem->updateLaserDotPosition(hitPointPosition);
}

void aimedLaser::placeDot(vector3 normal) {
    laserDot->setActive(true);
    laserDot->transform.setPose(hitPointPosition + normal * 0.01f, rotation::looking(normal, object().transform.up()));
}

void aimedLaser::hideDot() {
    if (!std::exchange(laserDotActive, false)) return;
    if (useLaserDotIconOnScreen) {
        if (mainLaserDotOnScreenSystem) mainLaserDotOnScreenSystem->setLasetDotIconActiveState(false);
    } else if (laserDot) laserDot->setActive(false);
}
