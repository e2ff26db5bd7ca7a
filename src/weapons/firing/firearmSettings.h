#pragma once
#include "weapons/firing/magazine.h"
#include "weapons/firing/shotSettings.h"

class lightSource;
class uiText;

/// What all weapons that are aimed by hand have in common.
struct firearmSettings : shotSettings, magazine {
    std::string Name;
    bool showWeaponNameInHUD = true, showWeaponIconInHUD = true, showWeaponAmmoSliderInHUD = true, showWeaponAmmoTextInHUD = true;
    ref<uiText> clipSizeText;

    bool fireWeaponForward = false;                     ///< Where it points, not where one looks.
    bool shootAProjectile = false;                      ///< NPCs notice who fires.
    std::vector<ref<transform>> projectilePosition;     ///< The muzzles: each shot fires all, a round each.
    bool automatic = false, useBurst = false;
    int burstAmount = 0;
    float fireRate = 0;                                 ///< Seconds from shot to shot.
    int projectilesPerShoot = 0;                        ///< From each muzzle.
    bool useProjectileSpread = false;

    bool dropClipWhenReload = false;
    ref<transform> positionToDropClip;
    ref<sceneObject> clipModel;

    // It does something of its own
    bool weaponWithAbility = false;
    bool useDownButton = false, useHoldButton = false, useUpButton = false;
    event<> downButtonAction, holdButtonAction, upButtonAction;

    // Taken into the hands and put away; aimed and lowered
    bool useStartDrawAction = false, useStopDrawAction = false;
    event<> startDrawAction, stopDrawAction;
    bool useStartDrawActionThirdPerson = false, useStopDrawActionThirdPerson = false, useStartDrawActionFirstPerson = false, useStopDrawActionFirstPerson = false;
    event<> startDrawActionThirdPerson, stopDrawActionThirdPerson, startDrawActionFirstPerson, stopDrawActionFirstPerson;
    bool useStartAimActionThirdPerson = false, useStopAimActionThirdPerson = false, useStartAimActionFirstPerson = false, useStopAimActionFirstPerson = false;
    event<> startAimActionThirdPerson, stopAimActionThirdPerson, startAimActionFirstPerson, stopAimActionFirstPerson;

    // Cases
    ref<sceneObject> shell;
    std::vector<ref<transform>> shellPosition;          ///< Where they come out.
    float shellEjectionForce = 100;
    std::vector<ref<soundClip>> shellDropSoundList;
    bool useShellDelay = false;
    float shellDelayThirdPerson = 0, shellDelayFirsPerson = 0;
    bool createShellsOnReload = false, checkToCreateShellsIfNoRemainAmmo = false;
    float createShellsOnReloadDelayThirdPerson = 0, createShellsOnReloadDelayFirstPerson = 0;
    bool removeDroppedShellsAfterTime = true;
    int maxAmountOfShellsBeforeRemoveThem = 15;

    // Its own clip, a slide or a bolt
    ref<sceneObject> weaponMesh;
    std::string animation;
    float animationSpeed = 1;
    bool playAnimationBackward = true;                  ///< Afterwards, once.

    // It fires by itself at what one looks at
    bool autoShootOnTag = false;
    layerMask layerToAutoShoot{1};
    std::vector<std::string> autoShootTagList;
    float maxDistanceToRaycast = 0;
    bool shootAtLayerToo = false;

    // It pushes who fires it
    bool applyForceAtShoot = false;
    vector3 forceDirection;                             ///< To the right, up, forward as the camera looks.
    float forceAmount = 0;

    // Marked targets, found ones
    std::string locatedEnemyIconName = "Homing Located Enemy";
    std::vector<std::string> tagToLocate;

    // The arc of what is thrown
    bool activateLaunchParableThirdPerson = false, activateLaunchParableFirstPerson = false;
    bool useParableSpeed = false;                       ///< It lands where one looks.
    ref<transform> parableDirectionTransform;           ///< Otherwise it leaves along this, or the view.
    bool useMaxDistanceWhenNoSurfaceFound = false;
    float maxDistanceWhenNoSurfaceFound = 0;

    // To hear, see and feel
    ref<soundClip> reloadSoundEffect, cockSound, shootSoundEffect;
    bool setShootParticlesLayerOnFirstPerson = false;
    ref<sceneObject> shootParticles;
    bool useMuzzleFlash = false;
    ref<lightSource> muzzleFlahsLight;
    float muzzleFlahsDuration = 0;
    bool shakeUpperBodyWhileShooting = false;
    float shakeAmount = 0, shakeSpeed = 0;
    bool useNoise = false;
    float noiseRadius = 0, noiseExpandSpeed = 0;
    bool useNoiseDetection = false;
    layerMask noiseDetectionLayer{1};
    bool showNoiseDetectionGizmo = false;
    float noiseDecibels = 1;
    bool useNoiseMesh = true;
};
