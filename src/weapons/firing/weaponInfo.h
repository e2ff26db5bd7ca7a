#pragma once
#include "platform/scene/layers.h"
#include "weapons/firing/firearmSettings.h"

class texture;

/// All that makes one firearm what it is. A part of it changes in play: the rounds, and what attachments and skills set.
struct weaponInfo : firearmSettings {
    int numberKey = 0;

    bool useInfiniteRaycastDistance = true;
    float maxRaycastDistance = 200;
    bool checkIfSurfacesCloseToWeapon = false;  ///< Close to a wall it fires from the muzzle, not from the eye.
    onlyWith(checkIfSurfacesCloseToWeapon) float minDistanceToCheck = 2;

    bool weaponUsesAmmo = true;
    bool useRemainAmmoFromInventory = false;  ///< The reserve is what lies in the inventory.
    std::string ammoName;                     ///< In the inventory; otherwise "Rifle Ammo" for a "Rifle".

    onlyWith(useProjectileSpread) float thirdPersonSpreadAmountAiming = 0, thirdPersonSpreadAmountNoAiming = 0;  ///< Degrees.
    onlyWith(useProjectileSpread) float firstPersonSpreadAmountAiming = 0, firstPersonSpreadAmountNoAiming = 0;

    // What is thrown falls as its thrower does
    bool checkGravitySystemOnProjectile = true, checkCircumnavigationValuesOnProjectile = false;
    float gravityForceForCircumnavigationOnProjectile = 9.8f;

    // It does not fire at friends
    bool avoidShootAtTag = false;
    layerMask layertToAvoidShoot = layersCalled("Can Be Hit");
    onlyWith(avoidShootAtTag) std::vector<std::string> avoidShootTagList;
    onlyWith(avoidShootAtTag) float avoidShootMaxDistanceToRaycast = 0;
    onlyWith(avoidShootAtTag) bool avoidShootAtLayerToo = false, useLowerPositionOnAvoidShoot = false;

    ref<transform> weaponParent;  ///< The bone that it hangs from.
    bool useFireAnimation = true;

    // Reloading
    bool useReloadAnimation = false, useReloadOnThirdPerson = true, useReloadOnFirstPerson = true;
    onlyWith(useReloadAnimation) std::string reloadAnimationName;
    float reloadAnimationSpeed = 0;
    bool dropClipWhenReloadFirstPerson = true, dropClipWhenReloadThirdPerson = true;
    float delayDropClipWhenReloadThirdPerson = 0, delayDropClipWhenReloadFirstPerson = 0;
    ref<transform> magazineInHandTransform;
    ref<sceneObject> magazineInHandSceneObject;
    float reloadTimeThirdPerson = 1, reloadTimeFirstPerson = 1;
    bool useReloadDelayThirdPerson = false, useReloadDelayFirstPerson = false;
    float reloadDelayThirdPerson = 0, reloadDelayFirstPerson = 0;
    bool usePreReloadDelayThirdPerson = false, usePreReloadDelayFirstPerson = false;
    float preReloadDelayThirdPerson = 0, preReloadDelayFirstPerson = 0;
    bool useReloadEvent = false;
    onlyWith(useReloadEvent) bool useReloadEventThirdPerson = false, useReloadEventFirstPerson = false;
    onlyWith(useReloadEventThirdPerson) event<> reloadSingleWeaponThirdPersonEvent, reloadDualWeaponThirdPersonEvent;
    onlyWith(useReloadEventFirstPerson) event<> reloadSingleWeaponFirstPersonEvent, reloadDualWeaponFirstPersonEvent;

    // To hear and feel
    bool shakeUpperBodyShootingDualWeapons = false;
    float dualWeaponShakeAmount = 0, dualWeaponShakeSpeed = 0;
    bool useSoundOnDrawKeepWeapon = false;
    onlyWith(useSoundOnDrawKeepWeapon) ref<soundClip> drawWeaponSound, keepWeaponSound;
    ref<soundClip> silencerShootEffect;
    bool useSoundsPool = false;
    int maxSoundsPoolAmount = 0;
    onlyWith(useSoundsPool) ref<sceneObject> weaponEffectSourceTemplate;
    ref<transform> weaponEffectSourceParent;

    // Pictures and reticles
    ref<texture> weaponIcon, weaponInventorySlotIcon, weaponIConHUD;
    bool useReticleThirdPerson = false, useAimReticleThirdPerson = true, useReticleFirstPerson = true, useAimReticleFirstPerson = true;
    bool useCustomReticle = false, useAimCustomReticle = false;
    onlyWith(useCustomReticle) ref<texture> regularCustomReticle;
    ref<texture> aimCustomReticle;
    bool sniperSightThirdPersonEnabled = false, sniperSightFirstPersonEnabled = false;

    // The player's screen shows its rounds, or the weapon itself does
    bool useCanvasHUD = true, useHUD = false;
    ref<uiText> remainAmmoText;
    ref<sceneObject> HUD, ammoInfoHUD;
    bool changeHUDPosition = false, disableHUDInFirstPersonAim = false;
    ref<transform> HUDTransformInThirdPerson, HUDTransformInFirstPerson;
    bool useHUDDualWeaponThirdPerson = false, useHUDDualWeaponFirstPerson = false, changeHUDPositionDualWeapon = false;
    ref<transform> HUDRightHandTransformThirdPerson, HUDLeftHandTransformThirdPerson, HUDRightHandTransformFirstPerson,
            HUDLeftHandTransformFirstPerson;

    onlyWith(weaponWithAbility) bool useEventOnFireWeapon = false;
    event<> eventOnFireWeapon;
    bool useSecondaryAction = false, useSecondaryActionOnDownPress = false, useSecondaryActionOnUpPress = false,
         useSecondaryActionOnHoldPress = false;
    event<> secondaryAction, secondaryActionOnDownPress, secondaryActionOnUpPress, secondaryActionOnHoldPress;
    bool useSecondaryActionsOnlyAimingThirdPerson = false;
    bool useForwardActionEvent = false, useBackwardActionEvent = false;
    event<> forwardActionEvent, backwardActionEvent;
    bool useEventOnWeaponActivated = false, useEventOnWeaponDeactivated = false;
    event<> eventOnWeaponActivated, eventOnWeaponDeactivated;
};
