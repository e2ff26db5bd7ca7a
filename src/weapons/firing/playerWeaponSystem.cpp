/*
 * Sets up a carried firearm and drives the ammo counter mounted on it. When the weapon is created,
 * missing parts are looked up and the set-up values copied, before rounds are counted. The
 * one-time initialisation then names the weapon, counts its rounds, hangs it on its parent and
 * hides the counter. The counter's visibility and pose follow from the view and the dual-wielding
 * flags, so those must be up to date before the HUD functions are called.
 */
#include "weapons/firing/playerWeaponSystem.h"
#include "platform/animation/animator.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"
#include "platform/scene/scene.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/projectiles/projectileSystem.h"
#include "weapons/thrown/launchTrayectory.h"

// The missing projectileSystem is reported first, because the trail check reads a field of it. A
// weapon without any projectile gets neither message.
static std::string projectileFault(const playerWeaponSystem& gun) {
    const auto projectile = gun.weaponProjectile ? gun.weaponProjectile->getBelow<projectileSystem>(true) : nullptr;
    if (gun.weaponProjectile && !projectile) return "weaponProjectile: nothing flies: it has no projectileSystem";
    const bool hasTrails = gun.weaponSettings.useRayCastShoot && gun.weaponSettings.useFakeProjectileTrails;
    return projectile && hasTrails && !projectile->fakeProjectileTrail ? "nobody sees a trail: its projectile needs a fakeProjectileTrail"
                                                                       : "";
}

static const faults shots[] = {
        {projectileFault},
        {[](const playerWeaponSystem& gun) {
             const auto& info = gun.weaponSettings;
             return (info.activateLaunchParableThirdPerson || info.activateLaunchParableFirstPerson) && !info.launchProjectile;
         },
                "it shows no arc: only what is thrown has one, with \"launchProjectile\": true"},
};

/// Not in `start`: by then attachments may have changed it, and its character moved it.
void playerWeaponSystem::created() {
    assignMissingParts();
    originalSettings = weaponSettings;
    // Capacity 0 means that the starting rounds are the capacity: clipSize 30 gives 30.
    // setAmmoValues() does the same for the live settings, but only later, so the copy needs it
    // here.
    if (originalSettings.ammoPerClip == 0) originalSettings.ammoPerClip = originalSettings.clipSize;
    originalWeaponProjectile = weaponProjectile;
    originalParent = object().transform.parent();
}

void playerWeaponSystem::switchedOff() {
    firingComponent::switchedOff();
    checkParableTrayectory(false, false);
    stopActivateWeaponUpdate();
}

void playerWeaponSystem::initializeComponents() {
    // A second run would append the name again, and could add the manager's extra rounds to the
    // magazine twice.
    if (componentsInitialized) return;
    componentsInitialized = true;
    weaponInfo& s = weaponSettings;
    object().name += " (" + s.Name + ") ";
    if (s.ammoName.empty()) s.ammoName = s.Name + " Ammo";
    setAmmoValues();
    if (s.weaponParent) {
        if (!isFirstPersonActive()) object().transform.setParent(s.weaponParent);
        createHolsterParent();
    }
    // This also writes the counts into the hidden display, so it has to follow setAmmoValues().
    enableHUD(false);

    const bool hasFireClip = weaponAnimation && s.useFireAnimation && !s.animation.empty();
    if (hasFireClip) weaponAnimation->setSpeed(s.animation, s.animationSpeed);
    shellCreated = true;  // nothing has been fired yet
    weaponHasAnimation = hasFireClip || (weaponAnimation && s.useReloadAnimation);
}

void playerWeaponSystem::createHolsterParent() {
    const auto holsterParent = world().create(weaponSettings.Name + " Keep Positions Parent", &weaponSettings.weaponParent->object());
    if (IKWeaponManager) IKWeaponManager->attachHolsterPositions(&holsterParent->transform);
}

// For weapons that are built or handed over while the game runs

void playerWeaponSystem::assignMissingParts() {
    // Only empty references are looked up, so parts assigned by hand stay, and a later call from
    // getWeaponComponents() can fill what was not there at creation.
    if (!IKWeaponManager) IKWeaponManager = object().getAbove<IKWeaponSystem>();
    if (!weaponEffectsSource) weaponEffectsSource = object().get<soundSource>();
    if (!weaponAnimation) weaponAnimation = object().get<clipPlayer>();
    if (!parable) parable = object().getBelow<launchTrayectory>(true);
}

void playerWeaponSystem::getWeaponComponents() {
    assignMissingParts();
    // setCharacter() has to come first; without a character the manager found earlier is kept.
    if (!playerControllerSceneObject) return;
    weaponsManager = playerControllerSceneObject->get<playerWeaponsManager>();
    assignCharacterParts(playerControllerSceneObject);
}

void playerWeaponSystem::setCharacter(ref<sceneObject> character, ref<sceneObject> cameraRig) {
    playerControllerSceneObject = character;
    playerCameraSceneObject = cameraRig;
}

void playerWeaponSystem::setWeaponParent(ref<transform> newParent, ref<animator> newAnimator) {
    weaponSettings.weaponParent = newParent;
    if (!useHumanBodyBonesEnum || !newAnimator) return;
    // The bone wins over newParent, which stays in place if the animator does not have that bone.
    if (const auto bone = newAnimator->bone(weaponParentBone)) weaponSettings.weaponParent = bone;
}

// The counter on the weapon itself

void playerWeaponSystem::enableHUD(bool state) {
    const weaponInfo& s = weaponSettings;
    if (!s.HUD) return;
    const bool hidesInThirdPerson = carryingWeaponInThirdPerson && !s.useHUDDualWeaponThirdPerson,
               hidesInFirstPerson = carryingWeaponInFirstPerson && !s.useHUDDualWeaponFirstPerson;
    // Only dual wielding can hide it here: carried in third person with
    // useHUDDualWeaponThirdPerson off, even enableHUD(true) leaves it inactive.
    const bool hidesHUD = usingDualWeapon && (hidesInThirdPerson || hidesInFirstPerson);
    s.HUD->setActive(state && s.useHUD && !hidesHUD);
    if (s.useHUD) updateAmmoInfo();
}

// Ignores the dual-wielding rules of enableHUD() and does not refresh the numbers.
void playerWeaponSystem::enableHUDTemporarily(bool state) {
    if (weaponSettings.HUD && weaponSettings.useHUD) weaponSettings.HUD->setActive(state);
}

void playerWeaponSystem::changeHUDPosition(bool thirdPerson) {
    const weaponInfo& s = weaponSettings;
    if (!s.HUD || !s.useHUD || !s.ammoInfoHUD || !(usingDualWeapon ? s.changeHUDPositionDualWeapon : s.changeHUDPosition)) return;
    // The single-weapon pose is the starting choice, and dual wielding replaces it with that of
    // the hand. If the chosen transform is not set, the display stays where it is.
    ref<transform> hudTransform = thirdPerson ? s.HUDTransformInThirdPerson : s.HUDTransformInFirstPerson;
    if (usingDualWeapon && usingRightHandDualWeapon)
        hudTransform = thirdPerson ? s.HUDRightHandTransformThirdPerson : s.HUDRightHandTransformFirstPerson;
    else if (usingDualWeapon) hudTransform = thirdPerson ? s.HUDLeftHandTransformThirdPerson : s.HUDLeftHandTransformFirstPerson;
    if (hudTransform) s.ammoInfoHUD->transform.setPose(hudTransform->position(), hudTransform->rotation());
}
