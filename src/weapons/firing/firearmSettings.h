#pragma once
#include "weapons/firing/aimedShotSettings.h"
#include "weapons/firing/magazine.h"

class uiText;

/// What all weapons that are aimed by hand have in common.
struct firearmSettings : aimedShotSettings, magazine {
    bool showWeaponNameInHUD = true, showWeaponIconInHUD = true, showWeaponAmmoSliderInHUD = true, showWeaponAmmoTextInHUD = true;
    ref<uiText> clipSizeText;

    bool fireWeaponForward = false;                  ///< Where it points, not where one looks.
    std::vector<ref<transform>> projectilePosition;  ///< The muzzles: each shot fires all, a round each.
    int projectilesPerShoot = 0;                     ///< From each muzzle.

    bool dropClipWhenReload = false;
    ref<transform> positionToDropClip;
    ref<sceneObject> clipModel;

    bool weaponWithAbility = false;  ///< It does something of its own.

    // Taken into the hands and put away; aimed and lowered
    bool useStartDrawAction = false, useStopDrawAction = false;
    event<> startDrawAction, stopDrawAction;
    bool useStartDrawActionThirdPerson = false, useStopDrawActionThirdPerson = false, useStartDrawActionFirstPerson = false,
         useStopDrawActionFirstPerson = false;
    event<> startDrawActionThirdPerson, stopDrawActionThirdPerson, startDrawActionFirstPerson, stopDrawActionFirstPerson;
    bool useStartAimActionThirdPerson = false, useStopAimActionThirdPerson = false, useStartAimActionFirstPerson = false,
         useStopAimActionFirstPerson = false;
    event<> startAimActionThirdPerson, stopAimActionThirdPerson, startAimActionFirstPerson, stopAimActionFirstPerson;

    // Shells
    ref<sceneObject> shell;
    std::vector<ref<transform>> shellPosition;  ///< Where they come out.
    float shellEjectionForce = 100;
    std::vector<ref<soundClip>> shellDropSoundList;
    bool useShellDelay = false;
    onlyWith(useShellDelay) float shellDelayThirdPerson = 0, shellDelayFirsPerson = 0;
    bool createShellsOnReload = false, checkToCreateShellsIfNoRemainAmmo = false;
    onlyWith(createShellsOnReload) float createShellsOnReloadDelayThirdPerson = 0, createShellsOnReloadDelayFirstPerson = 0;
    bool removeDroppedShellsAfterTime = true;
    int maxAmountOfShellsBeforeRemoveThem = 15;

    // Its own animation: slide, bolt
    ref<sceneObject> weaponMesh;
    std::string animation;
    float animationSpeed = 1;
    bool playAnimationBackward = true;            ///< Afterwards, once.
    bool playAnimationBackwardOnlyOnAim = false;  ///< Lowered it stays as a shot leaves it: a bow's string.

    // To hear, see and feel
    ref<soundClip> reloadSoundEffect, cockSound;
    bool setShootParticlesLayerOnFirstPerson = false;
    bool shakeUpperBodyWhileShooting = false;
    onlyWith(shakeUpperBodyWhileShooting) float shakeAmount = 0, shakeSpeed = 0;
    bool useNoise = false;
    onlyWith(useNoise) float noiseRadius = 0, noiseExpandSpeed = 0;
    onlyWith(useNoise) bool useNoiseDetection = false;
    layerMask noiseDetectionLayer = layerMask::all;
    bool showNoiseDetectionGizmo = false;
    float noiseDecibels = 1;
    bool useNoiseMesh = true;
};
