#pragma once
#include "melee/grabbedWeaponInfo.h"
#include "melee/surfaceInfoOnMeleeAttack.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/layers.h"

class animator;
class BezierSpline;
class findObjectivesSystem;
class grabObjects;
class health;
class matchPlayerToTargetSystem;
class meleeWeaponsGrabbedManager;
class playerController;
class playerInputManager;
class playerTeleportSystem;
class remoteEventSystem;
class sliceSystem;
class soundSource;
class staminaSystem;

/// What is set for how a character fights with melee weapons. The first struct is about blows.
struct meleeAttackSettings {
    bool grabbedObjectMeleeAttackEnabled = true;
    bool useAttackTypes = false;
    float generalAttackDamageMultiplier = 1;
    std::vector<std::string> meleeAttackTypes;
    bool playerOnGroundToActivateAttack = true;
    bool useCustomLayerToDetectSurfaces = false, useCustomIgnoreTags = false;
    layerMask customLayerToDetectSurfaces{1};
    std::vector<std::string> customTagsToIgnoreList;
    bool useStaminaOnAttackEnabled = true;
    std::string attackStaminaStateName = "Melee Attack With Grabbed Object";
    float generalStaminaUseMultiplier = 1;
    bool useMatchTargetSystemOnAttack = false, ignoreAttackSettingToMatchTarget = false;
    bool showDebugPrint = false;
    bool useEventsOnAttack = false, useEventsOnAttackCantBeBlocked = false;
    event<> eventOnAttackStart, eventOnAttackEnd, eventOnAttackCantBeBlocked;
    bool checkSurfacesWithCapsuleRaycastEnabled = true;
    std::vector<shared<grabbedWeaponInfo>> grabbedWeaponInfoList;
    bool cuttingModeEnabled = true;
    event<> eventOnCuttingModeStart, eventOnCuttingModeEnd;
    bool useEventsOnGrabDropObject = false;
    event<> eventOnGrabObject, eventOnDropObject, eventOnDropObjectWhenIsThrown;
    bool hideInventoryQuickAccessSlotsWhenCarryingMeleeWeapon = false;
    event<> eventOnHideInventoryQuickAccessSlots, eventOnShowInventoryQuickAccessSlots;
    bool showGizmo = false;

    ref<matchPlayerToTargetSystem> mainMatchPlayerToTargetSystem;
    ref<remoteEventSystem> mainRemoteEventSystem;
    ref<sceneObject> playerControllerSceneObject;
    ref<playerController> mainPlayerController;
    ref<grabObjects> mainGrabObjects;
    ref<staminaSystem> mainStaminaSystem;
    ref<animator> mainAnimator;
    ref<meleeWeaponsGrabbedManager> mainMeleeWeaponsGrabbedManager;
    ref<findObjectivesSystem> mainFindObjectivesSystem;
};

struct meleeBlockSettings {
    bool blockModeEnabled = true;
    float generalBlockProtectionMultiplier = 1;
    std::string cancelBlockReactionStateName = "Disable Has Exit Time State";
    bool shieldCanBeUsedWithoutMeleeWeapon = false;
    ref<transform> shieldLeftHandMountPoint, shieldBackMountPoint;
    event<> eventToActivateMeleeModeWhenUsingShieldWithoutMeleeWeapon;
    std::string mainMeleeCombatAxesInputName = "Grab Objects", mainMeleeCombatBlockInputName = "Block Attack";
    bool useEventsOnBlockDamage = false;
    event<> eventOnBlockActivate, eventOnBlockDeactivate;
    ref<health> mainHealth;
    ref<playerInputManager> playerInput;
};

struct meleeThrowSettings {
    bool throwObjectEnabled = true, returnObjectEnabled = true, playerOnGroundToActivateThrow = false;
    forceMode throwObjectsForceMode = forceMode::force;
    layerMask throwObjectsLayerToCheck = layersCalled("Can Be Hit");
    float throwObjectRotationSpeed = 0;  ///< Degrees a second.
    bool useSplineToReturnObject = false;
    ref<BezierSpline> splineToReturnObject;
    bool disableDropObjectWhenThrownOrReturning = false;
    std::string movingObjectsTag = "moving";
    float generalDamageOnSurfaceDetectedOnThrow = 1;
    bool applyDamageOnSurfaceDetectedOnReturnEnabled = true, applyDamageOnObjectReturnPathEnabled = true;
    float generalDamageMultiplierOnObjectReturn = 1, generalDamageMultiplierOnReturnPath = 1;
    bool checkIfObjectToFollowOnThrowMeleeWeapon = false;
    float followObjectOnThrowMeleeWeaponSpeed = 0, extraWeaponOnAirTimeIfObjectToFollowDetected = 6;
    bool useEventsOnThrowReturnObject = false;
    event<> eventOnThrowObject, eventOnReturnObject;

    bool teleportPlayerOnThrowEnabled = true, grabMeleeWeaponOnTeleportPositionReached = true;
    float teleportSpeed = 10, cameraFovOnTeleport = 70, cameraFovOnTeleportSpeed = 5, minDistanceToStopTeleport = 1;
    bool teleportInstantlyToPosition = false, useSmoothCameraFollowStateOnTeleport = true;
    float smoothCameraFollowDuration = 3;
    event<> eventOnStartTeleport, eventOnEndTeleport;

    bool useStaminaOnThrowObjectEnabled = true, useStaminaOnReturnObjectEnabled = true;
    std::string throwObjectStaminaState = "Throw Grabbed Object", returnObjectStaminaState = "Return Grabbed Object";
    float staminaToUseOnThrowObject = 10, staminaToUseOnReturnObject = 10, customRefillStaminaDelayAfterThrow = 0,
          customRefillStaminaDelayAfterReturn = 0;
    /// Nobody reads the second one: a blade comes back to where the hand holds it.
    ref<transform> mainCameraTransform, handPositionReference;
    ref<playerTeleportSystem> mainPlayerTeleportSystem;
};

struct meleeSurfaceSettings {
    bool checkSurfaceInfoEnabled = true;
    std::string surfaceInfoOnMeleeAttackNameForSwingOnAir = "Swing On Air";
    std::vector<shared<surfaceInfoOnMeleeAttack>> surfaceInfoOnMeleeAttackList;
    ref<soundSource> mainAudioSource;
    ref<sliceSystem> mainSliceSystem;
};
