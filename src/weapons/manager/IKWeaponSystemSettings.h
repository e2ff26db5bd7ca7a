#pragma once
#include "weapons/manager/IKWeaponInfo.h"
#include "weapons/manager/weaponShotShakeInfo.h"
#include "weapons/manager/weaponSwayInfo.h"

class playerWeaponsManager;
class playerWeaponSystem;
class renderer;
class texture;
class weaponAnimatorSystem;
class weaponAttachmentSystem;

/// What is set for a firearm in a character's hands.
struct IKWeaponSystemSettings {
    shared<IKWeaponInfo> thirdPersonWeaponInfo = std::make_shared<IKWeaponInfo>(), firstPersonWeaponInfo = std::make_shared<IKWeaponInfo>();

    ref<sceneObject> player;             ///< Who carries it.
    ref<sceneObject> weaponSceneObject;  ///< The weapon itself, which the rig moves.
    ref<playerWeaponSystem> weaponSystemManager;
    ref<playerWeaponsManager> weaponsManager;
    ref<sceneObject> weaponTemplateModel, inventoryWeaponTemplateObject;  ///< What lies on the ground when it is dropped.
    ref<weaponAttachmentSystem> mainWeaponAttachmentSystem;
    bool weaponUsesAttachment = false;  ///< It has some.

    bool hideWeaponIfKeptInThirdPerson = false;
    bool canBeDropped = true;
    bool parentWeaponOutsidePlayerBodyWhenNotActive = true;
    bool canUnlockCursor = false, canUnlockCursorOnThirdPerson = false, disableHUDWhenCursorUnlocked = false;

    // Aimed
    bool canAimInFirstPerson = false;
    float aimFovValue = 0, aimFovSpeed = 0;                                                  ///< Degrees, and degrees a second.
    bool useLowerRotationSpeedAimed = false, useLowerRotationSpeedAimedThirdPerson = false;  ///< The camera turns more slowly.
    float verticalRotationSpeedAimedInFirstPerson = 4, horizontalRotationSpeedAimedInFirstPerson = 4;
    float verticalRotationSpeedAimedInThirdPerson = 4, horizontalRotationSpeedAimedInThirdPerson = 4;
    float extraRotation = 0;  ///< Degrees that the upper body turns aside with it.
    bool headLookWhenAiming = false;
    float headLookSpeed = 0;
    ref<transform> headLookTarget;
    layerMask layer{1};  ///< What lowers it when close.

    // Felt by who fires
    bool sameValueBothViews = false;  ///< The third-person shake counts in both views.
    bool useShotShakeInFirstPerson = false, useShotShakeInThirdPerson = false;
    weaponShotShakeInfo firstPersonshotShakeInfo, thirdPersonshotShakeInfo, firstPersonMeleeAttackShakeInfo,
            thirdPersonMeleeAttackShakeInfo;
    bool useShotCameraNoise = false;
    onlyWith(useShotCameraNoise) vector2 verticalShotCameraNoiseAmount, horizontalShotCameraNoiseAmount;  ///< Least and most.

    // Carried
    weaponSwayInfo firstPersonSwayInfo, runFirstPersonSwayInfo, thirdPersonSwayInfo, runThirdPersonSwayInfo;
    bool useWeaponIdle = false;  ///< It drifts when its carrier stands still.
    float timeToActiveWeaponIdle = 3;
    vector3 idlePositionAmount, idleRotationAmount, idleSpeed;

    // In first person it has arms, perhaps clips of its own
    ref<sceneObject> firstPersonArms;
    bool disableOnlyFirstPersonArmsMesh = false;
    ref<renderer> firstPersonArmsMesh;
    std::vector<ref<renderer>> extraFirstPersonArmsMeshes;
    bool useWeaponAnimatorFirstPerson = false;
    ref<weaponAnimatorSystem> mainWeaponAnimatorSystem;

    // For tools that make pickups of it
    ref<sceneObject> emtpyWeaponTemplate;
    std::string relativePathWeaponsPickups, relativePathWeaponsMesh, relativePathWeaponsAmmoMesh;
    ref<sceneObject> weaponAmmoMesh;
    ref<texture> weaponAmmoIconTexture, weaponIconTexture;
    std::string inventoryAmmoCategoryName = "Ammo", inventoryWeaponCategoryName = "Weapons", weaponName = "New Weapon Name";
    int ammoAmountPerPickup = 10;
    bool showThirdPersonGizmo = false, showFirstPersonGizmo = false, showHandsWaypointGizmo = false, showWeaponWaypointGizmo = false,
         showPositionGizmo = false;  ///< How tools show it.
};
