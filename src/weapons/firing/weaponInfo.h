#pragma once
#include "platform/scene/layers.h"
#include "weapons/firing/firearmSettings.h"

class texture;

/// All that makes one firearm what it is. A part of it changes in play: the rounds, and what attachments and skills set.
struct weaponInfo : firearmSettings {
    int numberKey = 0;

    bool useInfiniteRaycastDistance = true;
    float maxRaycastDistance = 200;
    bool checkIfSurfacesCloseToWeapon = false;          ///< Close to a wall it fires from the muzzle, not from the eye.
    float minDistanceToCheck = 2;                       onlyWith(checkIfSurfacesCloseToWeapon)

    bool weaponUsesAmmo = true;
    bool useRemainAmmoFromInventory = false;            ///< The reserve is what lies in the inventory.
    std::string ammoName;                               ///< In the inventory; otherwise "Rifle Ammo" for a "Rifle".

    float thirdPersonSpreadAmountAiming = 0, thirdPersonSpreadAmountNoAiming = 0;   onlyWith(useProjectileSpread)  ///< Degrees.
    float firstPersonSpreadAmountAiming = 0, firstPersonSpreadAmountNoAiming = 0;   onlyWith(useProjectileSpread)

    // What is thrown falls as its thrower does
    bool checkGravitySystemOnProjectile = true, checkCircumnavigationValuesOnProjectile = false;
    float gravityForceForCircumnavigationOnProjectile = 9.8f;

    // It does not fire at friends
    bool avoidShootAtTag = false;
    layerMask layertToAvoidShoot = layersCalled("Can Be Hit");
    std::vector<std::string> avoidShootTagList;         onlyWith(avoidShootAtTag)
    float avoidShootMaxDistanceToRaycast = 0;           onlyWith(avoidShootAtTag)
    bool avoidShootAtLayerToo = false, useLowerPositionOnAvoidShoot = false;    onlyWith(avoidShootAtTag)

    ref<transform> weaponParent;                        ///< The bone that it hangs from.
    bool useFireAnimation = true;

    // Reloading
    bool useReloadAnimation = false, useReloadOnThirdPerson = true, useReloadOnFirstPerson = true;
    std::string reloadAnimationName;                    onlyWith(useReloadAnimation)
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
    bool useReloadEventThirdPerson = false, useReloadEventFirstPerson = false;  onlyWith(useReloadEvent)
    event<> reloadSingleWeaponThirdPersonEvent, reloadDualWeaponThirdPersonEvent;   onlyWith(useReloadEventThirdPerson)
    event<> reloadSingleWeaponFirstPersonEvent, reloadDualWeaponFirstPersonEvent;   onlyWith(useReloadEventFirstPerson)

    // To hear and feel
    bool shakeUpperBodyShootingDualWeapons = false;
    float dualWeaponShakeAmount = 0, dualWeaponShakeSpeed = 0;
    bool useSoundOnDrawKeepWeapon = false;
    ref<soundClip> drawWeaponSound, keepWeaponSound;    onlyWith(useSoundOnDrawKeepWeapon)
    ref<soundClip> silencerShootEffect;
    bool useSoundsPool = false;
    int maxSoundsPoolAmount = 0;
    ref<sceneObject> weaponEffectSourceTemplate;        onlyWith(useSoundsPool)
    ref<transform> weaponEffectSourceParent;

    // Pictures and reticles
    ref<texture> weaponIcon, weaponInventorySlotIcon, weaponIConHUD;
    bool useReticleThirdPerson = false, useAimReticleThirdPerson = true, useReticleFirstPerson = true, useAimReticleFirstPerson = true;
    bool useCustomReticle = false, useAimCustomReticle = false;
    ref<texture> regularCustomReticle;                  onlyWith(useCustomReticle)
    ref<texture> aimCustomReticle;
    bool sniperSightThirdPersonEnabled = false, sniperSightFirstPersonEnabled = false;

    // The player's screen shows its rounds, or the weapon itself does
    bool useCanvasHUD = true, useHUD = false;
    ref<uiText> remainAmmoText;
    ref<sceneObject> HUD, ammoInfoHUD;
    bool changeHUDPosition = false, disableHUDInFirstPersonAim = false;
    ref<transform> HUDTransformInThirdPerson, HUDTransformInFirstPerson;
    bool useHUDDualWeaponThirdPerson = false, useHUDDualWeaponFirstPerson = false, changeHUDPositionDualWeapon = false;
    ref<transform> HUDRightHandTransformThirdPerson, HUDLeftHandTransformThirdPerson, HUDRightHandTransformFirstPerson, HUDLeftHandTransformFirstPerson;

    bool useEventOnFireWeapon = false;                  onlyWith(weaponWithAbility)
    event<> eventOnFireWeapon;
    bool useSecondaryAction = false, useSecondaryActionOnDownPress = false, useSecondaryActionOnUpPress = false, useSecondaryActionOnHoldPress = false;
    event<> secondaryAction, secondaryActionOnDownPress, secondaryActionOnUpPress, secondaryActionOnHoldPress;
    bool useSecondaryActionsOnlyAimingThirdPerson = false;
    bool useForwardActionEvent = false, useBackwardActionEvent = false;
    event<> forwardActionEvent, backwardActionEvent;
    bool useEventOnWeaponActivated = false, useEventOnWeaponDeactivated = false;
    event<> eventOnWeaponActivated, eventOnWeaponDeactivated;
};
