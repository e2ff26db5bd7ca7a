#pragma once
#include "platform/scene/layers.h"
#include "weapons/firing/shotSettings.h"

class lightSource;

/// What firearms and powers have in common, beyond what their projectiles do.
struct aimedShotSettings : shotSettings {
    std::string Name;

    bool shootAProjectile = false;                      ///< NPCs notice who fires.
    bool automatic = false;
    bool useBurst = false;                              onlyWith(automatic)
    int burstAmount = 0;                                onlyWith(useBurst)
    float fireRate = 0;                                 ///< Seconds from shot to shot.
    bool useProjectileSpread = false;

    // What the trigger does besides
    bool useDownButton = false, useHoldButton = false, useUpButton = false; ///< A firearm heeds them only with `weaponWithAbility`.
    event<> downButtonAction;                           onlyWith(useDownButton)
    event<> holdButtonAction;                           onlyWith(useHoldButton)
    event<> upButtonAction;                             onlyWith(useUpButton)

    // It fires by itself at what one looks at
    bool autoShootOnTag = false;
    layerMask layerToAutoShoot = layersCalled("Can Be Hit");
    std::vector<std::string> autoShootTagList;          onlyWith(autoShootOnTag)
    float maxDistanceToRaycast = 0;                     onlyWith(autoShootOnTag)
    bool shootAtLayerToo = false;                       onlyWith(autoShootOnTag)

    // It pushes who fires it
    bool applyForceAtShoot = false;
    vector3 forceDirection;                             onlyWith(applyForceAtShoot)  ///< To the right, up, forward as the camera looks.
    float forceAmount = 0;                              onlyWith(applyForceAtShoot)

    // Homing
    std::string locatedEnemyIconName = "Homing Located Enemy";
    std::vector<std::string> tagToLocate;

    // The arc of what is thrown
    bool activateLaunchParableThirdPerson = false, activateLaunchParableFirstPerson = false;
    bool useParableSpeed = false;                       ///< It lands where one looks.
    ref<transform> parableDirectionTransform;           ///< Otherwise it leaves along this, or the view.
    bool useMaxDistanceWhenNoSurfaceFound = false;
    float maxDistanceWhenNoSurfaceFound = 0;

    // To hear and see
    ref<soundClip> shootSoundEffect;
    ref<sceneObject> shootParticles;
    bool useMuzzleFlash = false;
    ref<lightSource> muzzleFlahsLight;                  onlyWith(useMuzzleFlash)
    float muzzleFlahsDuration = 0;                      onlyWith(useMuzzleFlash)
};
