#include "weapons/firing/playerWeaponSystem.h"
#include "platform/animation/animator.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/graphics/camera.h"
#include "platform/scene/scene.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/thrown/launchTrayectory.h"

void playerWeaponSystem::created() { initializeComponents(); }
void playerWeaponSystem::switchedOff() {
    firingComponent::switchedOff();
    stopActivateWeaponUpdate();
}

void playerWeaponSystem::initializeComponents() {
    if (componentsInitialized) return;
    componentsInitialized = true;
    weaponInfo& s = weaponSettings;
    object().name += " (" + s.Name + ") ";
    setAmmoValues();
    originalClipSize = s.ammoPerClip;
    originalParent = object().transform.parent();
    if (s.weaponParent) {
        if (!isFirstPersonActive()) object().transform.setParent(s.weaponParent);
        makeHolsterPlaces();
    }
    enableHUD(false);

    const bool hasFireClip = s.useFireAnimation && !s.animation.empty();
    if (hasFireClip && weaponAnimation) weaponAnimation->setSpeed(s.animation, s.animationSpeed);
    shellCreated = true;                                // nothing has been fired yet
    weaponHasAnimation = hasFireClip || s.useReloadAnimation;
    original = s;
    originalWeaponProjectile = weaponProjectile;
}
void playerWeaponSystem::makeHolsterPlaces() {
    const auto places = world().create(weaponSettings.Name + " Keep Positions Parent", &weaponSettings.weaponParent->object());
    if (IKWeaponManager) IKWeaponManager->placeHolsterPositions(&places->transform);
}

// For weapons that are built or handed over while the game runs

void playerWeaponSystem::getWeaponComponents() {
    IKWeaponManager = object().getAbove<IKWeaponSystem>();
    weaponEffectsSource = object().get<soundSource>();
    weaponAnimation = object().get<clipPlayer>();
    parable = object().getBelow<launchTrayectory>(true);
    if (playerControllerSceneObject) {
        weaponsManager = playerControllerSceneObject->get<playerWeaponsManager>();
        playerCollider = playerControllerSceneObject->get<collider>();
    }
    if (!playerCameraSceneObject) return;
    mainCamera = playerCameraSceneObject->getBelow<camera>();
    if (mainCamera) mainCameraTransform = &mainCamera->object().transform;
}
void playerWeaponSystem::setCharacter(ref<sceneObject> character, ref<sceneObject> cameraRig) {
    playerControllerSceneObject = character;
    playerCameraSceneObject = cameraRig;
}
void playerWeaponSystem::setWeaponParent(ref<transform> newParent, ref<animator> newAnimator) {
    weaponSettings.weaponParent = newParent;
    if (!useHumanBodyBonesEnum || !newAnimator) return;
    for (const auto& bone : newAnimator->object().allBelow<transform>(true))
        if (bone->object().name == weaponParentBone) weaponSettings.weaponParent = bone;
}

// The counter on the weapon itself

void playerWeaponSystem::enableHUD(bool state) {
    const weaponInfo& s = weaponSettings;
    if (!s.HUD) return;
    const bool isForbidden = usingDualWeapon && !(carryingWeaponInThirdPerson ? s.useHUDDualWeaponThirdPerson : s.useHUDDualWeaponFirstPerson);
    s.HUD->setActive(state && s.useHUD && !isForbidden);
    if (s.useHUD) updateAmmoInfo();
}
void playerWeaponSystem::enableHUDTemporarily(bool state) {
    if (weaponSettings.HUD && weaponSettings.useHUD) weaponSettings.HUD->setActive(state);
}
void playerWeaponSystem::changeHUDPosition(bool thirdPerson) {
    const weaponInfo& s = weaponSettings;
    if (!s.HUD || !s.useHUD || !s.ammoInfoHUD || !(usingDualWeapon ? s.changeHUDPositionDualWeapon : s.changeHUDPosition)) return;
    ref<transform> place = thirdPerson ? s.HUDTransformInThirdPerson : s.HUDTransformInFirstPerson;
    if (usingDualWeapon && usingRightHandDualWeapon) place = thirdPerson ? s.HUDRightHandTransformThirdPerson : s.HUDRightHandTransformFirstPerson;
    else if (usingDualWeapon) place = thirdPerson ? s.HUDLeftHandTransformThirdPerson : s.HUDLeftHandTransformFirstPerson;
    if (place) s.ammoInfoHUD->transform.setPose(place->position(), place->rotation());
}
