#pragma once
#include "platform/scene/layers.h"
#include "weapons/firing/shotSettings.h"

class lightSource;

/// What firearms and powers have in common, beyond what their projectiles do.
struct aimedShotSettings : shotSettings {
    std::string Name;

    bool shootAProjectile = false;  ///< NPCs notice who fires.
    bool automatic = false;
    onlyWith(automatic) bool useBurst = false;
    onlyWith(useBurst) int burstAmount = 0;
    float fireRate = 0;  ///< Seconds from shot to shot.
    bool useProjectileSpread = false;

    // What the trigger does besides
    bool useDownButton = false, useHoldButton = false, useUpButton = false;  ///< A firearm heeds them only with `weaponWithAbility`.
    onlyWith(useDownButton) event<> downButtonAction;
    onlyWith(useHoldButton) event<> holdButtonAction;
    onlyWith(useUpButton) event<> upButtonAction;

    // It fires by itself at what one looks at
    bool autoShootOnTag = false;
    layerMask layerToAutoShoot = layersCalled("Can Be Hit");
    onlyWith(autoShootOnTag) std::vector<std::string> autoShootTagList;
    onlyWith(autoShootOnTag) float maxDistanceToRaycast = 0;
    onlyWith(autoShootOnTag) bool shootAtLayerToo = false;

    // It pushes who fires it
    bool applyForceAtShoot = false;
    onlyWith(applyForceAtShoot) vector3 forceDirection;  ///< To the right, up, forward as the camera looks.
    onlyWith(applyForceAtShoot) float forceAmount = 0;

    // Homing
    std::string locatedEnemyIconName = "Homing Located Enemy";
    std::vector<std::string> tagToLocate;

    // The arc of what is thrown
    bool activateLaunchParableThirdPerson = false, activateLaunchParableFirstPerson = false;
    bool useParableSpeed = false;              ///< It lands where one looks.
    ref<transform> parableDirectionTransform;  ///< Otherwise it leaves along this, or the view.
    bool useMaxDistanceWhenNoSurfaceFound = false;
    float maxDistanceWhenNoSurfaceFound = 0;

    // To hear and see
    ref<soundClip> shootSoundEffect;
    ref<sceneObject> shootParticles;
    bool useMuzzleFlash = false;
    onlyWith(useMuzzleFlash) ref<lightSource> muzzleFlahsLight;
    onlyWith(useMuzzleFlash) float muzzleFlahsDuration = 0;
};
