#pragma once
#include "platform/physics/rayHit.h"
#include "platform/scene/component.h"

class animator;
class IKWeaponSystem;
class playerWeaponSystem;
class weaponAttachmentSystem;

/// How a character's firearms are. Everybody may read these; the manager alone writes them, each group in one function.
struct playerWeaponsManagerState {
    bool weaponsModeActive = false;  ///< Nothing is drawn, fired or changed by keys without it.
    bool usedByAI = false;
    bool canMove = false, playerOnGround = false, playerCurrentlyBusy = false, isThirdPersonView = true, running = false,
         playerIsDead = false;
    bool startInitialized = false, initialWeaponChecked = false, touchPlatform = false;

    // In hand, aimed; in one of the views
    bool carryingWeaponInThirdPerson = false, carryingWeaponInFirstPerson = false;
    bool aimingInThirdPerson = false, aimingInFirstPerson = false;
    bool reloadingWithAnimationActive = false;
    bool carryWeaponInLowerPositionActive = false;  ///< At somebody's wish; others lower it, too: `isCarryWeaponInLowerPositionActive`.

    // The chosen one
    bool anyWeaponAvailable = false;
    int choosedWeapon = 0;
    int chooseDualWeaponIndex = -1;  ///< The number key pressed last: pressed again, it draws.
    ref<IKWeaponSystem> currentIKWeapon;
    ref<playerWeaponSystem> currentWeaponSystem;
    bool currentIKWeaponLocated = false;
    std::string currentWeaponName;

    // A pair
    bool usingDualWeapon = false;
    ref<IKWeaponSystem> currentRightIKWeapon, currentLeftIkWeapon;
    ref<playerWeaponSystem> currentRightWeaponSystem, currentLeftWeaponSystem;
    std::string currentRighWeaponName, currentLeftWeaponName;

    // From one weapon to another
    bool changingWeapon = false, keepingWeapon = false, changingDualWeapon = false, changingSingleWeapon = false;
    bool usingQuickDrawWeapon = false, changeToWeaponWithoutDoubleSelectionActive = false;
    bool carryingSingleWeaponPreviously = false, carryingDualWeaponsPreviously = false;
    ref<IKWeaponSystem> previousSingleIKWeapon, previousRightIKWeapon, previousLeftIKWeapon;
    bool settingSingleWeaponFromNumberKeys = false;
    std::string singleWeaponNameToChangeFromNumberkeys;
    bool drawWeaponsPaused = false, equippingPickedWeaponActive = false;

    // The trigger, and why it is aimed
    bool shootingSingleWeapon = false, shootingRightWeapon = false, shootingLeftWeapon = false;
    bool holdShootActive = false, holdRightShootActive = false, holdLeftShootActive = false;
    bool aimModeInputPressed = false;                                  ///< By the player's wish …
    bool usingFreeFireMode = false, aimingWeaponFromShooting = false;  ///< … for a shot …
    bool checkToKeepWeaponAfterAimingWeaponFromShooting = false,
         checkToKeepWeaponAfterAimingWeaponFromShooting2_5d = false;                                        ///< … or after it.
    bool shootWeaponEnabled = true, avoidShootCurrentlyActive = false, avoidShootPreviouslyActive = false;  ///< Not at friends.
    ref<sceneObject> previousObjectToMarkTargetDetected, currentObjectToMarkTargetDetected;
    rayHit hit;

    // What characters of the AI have been asked for
    bool drawWhenItIsReady = false, keepWhenItIsReady = false, aimWhenItIsReady = false, stopAimWhenItIsReady = false;

    float lastTimeFired = 0, lastTimeWeaponUsed = 0, lastTimeDrawWeapon = 0, lastTimeReload = -1;

    // Body and view
    float extraRotation = 0, targetRotation = 0;  ///< Degrees that the upper body turns aside.
    ref<sceneObject> currentWeaponSceneObject;
    bool playerRunningWithNewFov = false, runningPreviouslyAiming = false, checkAimAssistState = false;
    float originalFov = 0, originalWeaponsCameraFov = 0;
    vector3 originalWeaponsPositionThirdPerson, originalWeaponsPositionFirstPerson;
    rotation originalWeaponsRotationThirdPerson, originalWeaponsRotationFirstPerson;
    ref<animator> mainCharacterAnimator;
    ref<transform> chest, spine, temporalWeaponsParent;
    bool animatorInfoAssigned = false;
    float movementHorizontalInput = 0, movementVerticalInput = 0, cameraHorizontalInput = 0, cameraVerticalInput = 0;
    bool swayCanBeActive = false, pauseCurrentWeaponSwayMovementInputActive = false;

    // Screen and fingers
    bool weaponsHUDActive = false;  ///< Also while it has hidden itself.
    bool cursorLocked = true;
    bool weaponCursorRegularPreviouslyEnabled = false, weaponCursorAimingInFirstPersonPreviouslyEnabled = false;
    bool touching = false, fingerPressingTouchPanel = false;
    vector2 swipeStartPos;

    bool carryingPhysicalObject = false;
    bool editingWeaponAttachments = false;
    ref<weaponAttachmentSystem> currentWeaponAttachmentSystem, currentRightWeaponAttachmentSystem, currentLeftWeaponAttachmentSystem;
    ref<IKWeaponSystem> IKWeaponToDrop, currentIKWeaponBeforeCheckPockets;
    bool holdingDropButtonToIncreaseForce = false;
    float currentDropForce = 0;
};
