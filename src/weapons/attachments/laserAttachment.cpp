#include "weapons/attachments/laserAttachment.h"
#include "blocks/aimRay.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/platform.h"
#include "weapons/attachments/laserDotOnScreenSystem.h"
#include "weapons/firing/inside/shot.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void laserAttachment::initializeComponents() {
    if (std::exchange(componentsInitialized, true)) return;
    if (!weaponManager) weaponManager = object().getAbove<playerWeaponSystem>();
    if (!weaponManager) return;                         // on a model that lies on the ground
    if (!IkWeaponManager) IkWeaponManager = weaponManager->IKWeaponManager;
    mainCameraTransform = weaponManager->getMainCameraTransform();
}
void laserAttachment::setLaserEnabledState(bool state) {
    laserEnabled = state;
    initializeComponents();
    if (lRenderer) lRenderer->setEnabled(state);
    object().transform.setLocalRotation({});
    if (!state) hideDot();
    firstPersonViewFirstCheck = false;
}
void laserAttachment::beforeDrawing() {
    if (!laserEnabled || !weaponManager) return;
    if (!weaponsManager) weaponsManager = weaponManager->weaponsManager;
    animateLaser();
    if (mainCameraTransform) aim();
    else mainCameraTransform = weaponManager->getMainCameraTransform();
    shine();
}

bool laserAttachment::canBeUsed() const {
    const playerWeaponSystem& gun = *weaponManager;
    const IKWeaponSystem& rig = *IkWeaponManager;
    const bool isRaised = gun.aimingInThirdPerson || gun.carryingWeaponInFirstPerson, kicks = rig.weaponOnRecoil && !alwaysLookInCameraDirection;
    const bool isElsewhere = rig.moving || rig.surfaceDetected || rig.weaponInRunPosition || rig.meleeAtacking;
    return isRaised && !kicks && !isElsewhere && !weaponsManager->editingWeaponAttachments;
}
void laserAttachment::aim() {
    transform& own = object().transform;
    laserCanBeUsed = canBeUsed();
    objectDetectedByCamera = nullptr;
    if (!laserCanBeUsed) {
        if (sameObjectFound) rest();
        return;
    }
    const ray view = aimRay(*mainCameraTransform, own.position());
    rayHit seen;
    hitPointCameraDirection = view.direction;
    if (castShot(view, weaponsManager->getPlayerSceneObject(), seen, endless, layer)) {
        objectDetectedByCamera = seen.object;
        hitPointCameraDirection = normalized(seen.point - own.position());
    }
    if (sameObjectFound) own.setRotation(slerp(own.rotation(), rotation::looking(hitPointCameraDirection), frameTime() * laserRotationSpeed));
}
void laserAttachment::rest() {
    transform& own = object().transform;
    own.setLocalRotation(slerp(own.localRotation(), {}, frameTime() * laserRotationSpeed));
}
void laserAttachment::shine() {
    const transform& own = object().transform;
    const ref<sceneObject> wielder = weaponsManager->getPlayerSceneObject();
    const vector3 from = own.position();
    rayHit hit, checked;
    bool hittingSurface = castShot({from, weaponsManager->isUseForwardDirectionOnLaserAttachmentsActive() ? own.forward() : hitPointCameraDirection}, wielder, hit, endless, layer);
    if (hittingSurface) {
        hitPointPosition = hit.point + (offsetReference ? scaled(offsetReference->up(), hitPointOffset) : vector3{});
        if (std::exchange(lastObjectDetected, hit.object) != hit.object && sendMessageOnContact) contantFunctions();
        if (!laserEnabled) return;                      // by what it has met
    }
    const ref<sceneObject> objectDetectedByLaser = castShot({from, hitPointCameraDirection}, wielder, checked, endless, layer) ? checked.object : nullptr;
    sameObjectFound = objectDetectedByCamera == objectDetectedByLaser;
    if (!sameObjectFound) {
        hittingSurface = false;
        rest();
    }
    laserDistance = hittingSurface ? hit.distance : 1000;
    const transform& ahead = laserCanBeUsed ? *mainCameraTransform : own;
    lRenderer->setPoints({from, hittingSurface ? hitPointPosition : ahead.position() + ahead.forward() * laserDistance});
    hittingSurface ? showDot(hit.normal) : hideDot();
}

// Its dot

void laserAttachment::showDot(vector3 normal) {
    if (!useLaserDot) return;
    laserDotActive = true;
    if (!useLaserDotIconOnScreen) {
        if (laserDot) placeDot(normal);
        return;
    }
    if (!mainLaserDotOnScreenSystem) mainLaserDotOnScreenSystem = weaponsManager->object().get<laserDotOnScreenSystem>();
    if (!mainLaserDotOnScreenSystem) return;
    if (!mainLaserDotOnScreenSystem->laserDotActive) mainLaserDotOnScreenSystem->setLasetDotIconActiveState(true);
    mainLaserDotOnScreenSystem->updateLaserDotPosition(hitPointPosition);
}
/// In first person it stays with the weapon, which that view alone shows.
void laserAttachment::placeDot(vector3 normal) {
    laserDot->setActive(true);
    const bool first = weaponManager->carryingWeaponInFirstPerson;
    if (!std::exchange(firstPersonViewFirstCheck, true) || first != firstPersonActive) {
        firstPersonActive = first;
        laserDot->transform.setParent(first ? object().transform.parent() : weaponsManager->getTemporalParentForWeapons());
        weaponsManager->setWeaponPartLayerFromCameraView(laserDot, first);
    }
    laserDot->transform.setPose(hitPointPosition + normal * 0.01f, rotation::looking(normal, object().transform.up()));
}
void laserAttachment::hideDot() {
    if (!std::exchange(laserDotActive, false)) return;
    if (useLaserDotIconOnScreen) {
        if (mainLaserDotOnScreenSystem) mainLaserDotOnScreenSystem->setLasetDotIconActiveState(false);
    } else if (laserDot) laserDot->setActive(false);
}
