#include "weapons/attachments/laserAttachment.h"
#include "weapons/attachments/laserDotOnScreenSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void laserAttachment::initializeComponents() {
    if (std::exchange(componentsInitialized, true)) return;
    if (!weaponManager) weaponManager = object().getAbove<playerWeaponSystem>();
    if (!weaponManager) return;  // on a model that lies on the ground
    if (!IkWeaponManager) IkWeaponManager = weaponManager->IKWeaponManager;
    mainCameraTransform = weaponManager->getMainCameraTransform();
}

void laserAttachment::setLaserEnabledState(bool state) {
    initializeComponents();
    switchLaser(state);
    firstPersonViewFirstCheck = false;
}

void laserAttachment::beforeDrawing() {
    if (!laserEnabled || !weaponManager) return;
    if (!weaponsManager) weaponsManager = weaponManager->weaponsManager;
    if (useLaserDotIconOnScreen && !mainLaserDotOnScreenSystem)
        mainLaserDotOnScreenSystem = weaponsManager->object().get<laserDotOnScreenSystem>();
    animateLaser();
    const ref<sceneObject> bearer = weaponsManager->getPlayerSceneObject();
    if (mainCameraTransform) {
        laserCanBeUsed = canFollowEye();
        updateAimDirection(bearer);
    } else mainCameraTransform = weaponManager->getMainCameraTransform();
    updateBeam(bearer, weaponsManager->isUseForwardDirectionOnLaserAttachmentsActive());
}

bool laserAttachment::canFollowEye() const {
    const playerWeaponSystem& gun = *weaponManager;
    const IKWeaponSystem& rig = *IkWeaponManager;
    const bool isRaised = gun.aimingInThirdPerson || gun.carryingWeaponInFirstPerson,
               recoils = rig.weaponOnRecoil && !alwaysLookInCameraDirection;
    const bool pointsElsewhere = rig.moving || rig.surfaceDetected || rig.weaponInRunPosition || rig.meleeAtacking;
    return isRaised && !recoils && !pointsElsewhere && !weaponsManager->editingWeaponAttachments;
}

/// In first person it stays with the weapon, which that view alone shows.
void laserAttachment::placeDot(vector3 normal) {
    const bool firstPerson = weaponManager->carryingWeaponInFirstPerson;
    if (!std::exchange(firstPersonViewFirstCheck, true) || firstPerson != firstPersonActive) {
        firstPersonActive = firstPerson;
        laserDot->transform.setParent(firstPerson ? object().transform.parent() : weaponsManager->getTemporalParentForWeapons());
        weaponsManager->setWeaponPartLayerFromCameraView(laserDot, firstPerson);
    }
    aimedLaser::placeDot(normal);
}
