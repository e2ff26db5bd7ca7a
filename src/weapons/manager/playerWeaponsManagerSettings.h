#pragma once
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

class camera;
class gameManager;
class grabObjects;
class headBob;
class headTrack;
class IKSystem;
class IKWeaponSystem;
class inventoryListManager;
class inventoryManager;
class menuPause;
class objectTransformData;
class playerCamera;
class playerController;
class playerInputManager;
class playerScreenObjectivesSystem;
class ragdollActivator;
class simpleSniperSightSystem;
class texture;
class uiRawImage;
class uiRect;
class uiSlider;
class uiText;
class upperBodyRotationSystem;
class usingDevicesSystem;
class weaponListManager;
struct objectiveMark;

/// What is set for all firearms of a character.
struct playerWeaponsManagerSettings {
    /// Weapons of one place on the body; he can have only one.
    struct weaponListOnPocket {
        std::string Name;
        std::vector<ref<sceneObject>> weaponList;
    };

    struct weaponPocket {
        std::string Name;
        ref<transform> pocketTransform;
        std::vector<shared<weaponListOnPocket>> weaponOnPocketList;
    };

    struct usableWeaponTemplateInfo {
        std::string Name;
        ref<sceneObject> usableWeaponTemplate;
    };

    std::vector<ref<IKWeaponSystem>> weaponsList;  ///< All that the character could have; a weapon's index is its place here.
    std::vector<shared<weaponPocket>> weaponPocketList;
    int weaponsSlotsAmount = 0;                    ///< Number keys.
    bool useUsableWeaponTemplateInfoList = false;  ///< Weapons are made when they are needed first.
    std::vector<shared<usableWeaponTemplateInfo>> usableWeaponTemplateInfoList;

    // To begin with
    bool startGameWithCurrentWeapon = false;
    onlyWith(startGameWithCurrentWeapon) bool startWithFirstWeaponAvailable = false, startGameWithDualWeapons = false;
    onlyWith(startGameWithCurrentWeapon) std::string weaponToStartName;
    onlyWith(startGameWithDualWeapons) std::string rightWeaponToStartName, leftWeaponToStartName;
    std::vector<std::string> avaliableWeaponList;  ///< Names that tools offer for the start.
    int weaponToStartIndex = 0, rightWeaponToStartIndex = 0, leftWeaponToStartIndex = 0;
    bool drawInitialWeaponSelected = true, notActivateWeaponsAtStart = false;

    // The mode
    bool drawKeepWeaponWhenModeChanged = false;
    bool useEventsOnStateChange = false;
    event<> evenOnStateEnabled, eventOnStateDisabled;

    // Keys
    bool generalWeaponsInputActive = true, fireWeaponsInputActive = true;
    bool changeWeaponsWithNumberKeysActive = true, changeWeaponsWithMouseWheelActive = true, changeWeaponsWithKeysActive = true;
    float minSwipeDist = 0;  ///< Pixels that a finger goes sideways for another weapon.

    // Taken out and put away
    bool useQuickDrawWeapon = false;  ///< Without any motion, in third person.
    bool keepWeaponAfterDelayThirdPerson = false, keepWeaponAfterDelayFirstPerson = false;
    float keepWeaponDelay = 0;

    // Aimed
    /// The last counts if the second is off.
    bool canJumpWhileAimingThirdPerson = true, canAimOnAirThirdPerson = true, stopAimingOnAirThirdPerson = false;
    bool runWhenAimingWeaponInThirdPerson = false, stopRunIfPreviouslyNotRunning = false, runAlsoWhenFiringWithoutAiming = false;
    bool useAimAssistInThirdPerson = false, useAimAssistInFirstPerson = false, useAimAssistInLockedCamera = true;
    bool useMaxDistanceToCameraCenterAimAssist = false;
    float maxDistanceToCameraCenterAimAssist = 0, aimAssistLookAtTargetSpeed = 4;
    bool pivotPointRotationActive = false;
    float pivotPointRotationSpeed = 2;
    bool canGrabObjectsCarryingWeapons = false;

    // Fired without having been aimed
    bool canFireWeaponsWithoutAiming = false, useAimCameraOnFreeFireMode = false;
    bool drawWeaponIfFireButtonPressed = false, drawAndAimWeaponIfFireButtonPressed = false;
    float timeToStopAimAfterStopFiring = 0.85f;
    bool keepLookAtTargetActiveWhenFiringWithoutAiming = true;

    // What its shots do
    layerMask targetToDamageLayer = layersCalled("Can Be Hit"), targetForScorchLayer{1};
    bool useCustomIgnoreTags = false;
    std::vector<std::string> customTagsToIgnoreList;
    bool canMarkTargets = false, useCameraShakeOnShootEnabled = true, useForwardDirectionOnLaserAttachments = false;
    bool useAmmoFromInventoryInAllWeapons = false, changeToNextWeaponIfAmmoEmpty = false;

    // Where weapons hang
    ref<transform> weaponsParent, weaponsTransformInFirstPerson, weaponsTransformInThirdPerson, thirdPersonParent, firstPersonParent,
            temporalParentForWeapons;
    ref<transform> rightHandTransform, leftHandTransform;
    std::string weaponsLayer;  ///< Of weapons before the camera, which `weaponsCamera` draws.
    bool ignoreParentWeaponOutsidePlayerBodyWhenNotActive = false;
    bool ignoreCheckSurfaceCollisionThirdPerson = false, ignoreCheckSurfaceCollisionFirstPerson = false;

    // Had, dropped, lost
    bool storePickedWeaponsOnInventory = false;  ///< They live in the inventory.
    std::string mainInventoryManagerName = "Main Inventory Manager";
    bool canStoreAnyNumberSameWeapon = true;
    bool setWeaponWhenPicked = false, drawWeaponWhenPicked = false, drawPickedWeaponOnlyItNotPreviousWeaponEquipped = false;
    bool changeToNextWeaponWhenEquipped = false, changeToNextWeaponWhenUnequipped = false, changeToNextWeaponWhenDrop = false;
    bool canDropWeapons = false, dropWeaponInventoryObjectsPickups = false;
    float dropWeaponForceThirdPerson = 0, dropWeaponForceFirstPerson = 0;
    bool holdDropButtonToIncreaseForce = false;
    float dropIncreaseForceSpeed = 0, maxDropForce = 0;
    bool dropCurrentWeaponWhenDie = false, dropAllWeaponsWhenDie = false,
         dropWeaponsOnlyIfUsing = false;   ///< The last: who dies with empty hands keeps them.
    bool drawWeaponWhenResurrect = false;  ///< Who had weapons in hand at a fall takes them up again.
    bool activateDualWeaponsEnabled = true, setRightWeaponAsCurrentSingleWeapon = true;
    bool openWeaponAttachmentsMenuEnabled = true, setFirstPersonForAttachmentEditor = false;
    bool useUniversalAttachments = false;  ///< One for a weapon that he can't have fits the one in hand.
    ref<sceneObject> weaponsMessageWindow;
    std::string cantDropCurrentWeaponMessage, cantPickWeaponMessage, cantPickAttachmentMessage;
    float weaponMessageDuration = 0;

    // Saved games
    bool loadCurrentPlayerWeaponsFromSaveFile = false, saveCurrentPlayerWeaponsToSaveFile = false;
    bool loadWeaponAttachmentsInfoFromSaveFile = false, saveWeaponAttachmentsInfoToSaveFile = false;

    // On the screen
    ref<sceneObject> weaponsHUD, singleWeaponHUD, dualWeaponHUD;
    bool weaponsHUDCanBeActive = true, weaponsHUDEnabled = true, disableWeaponsHUDAfterDelayEnabled = false;
    float delayToDisableWeaponsHUD = 3;
    ref<uiText> currentWeaponNameText, currentWeaponAmmoText, currentRightWeaponAmmoText, currentLeftWeaponAmmoText;
    ref<uiSlider> ammoSlider;
    ref<uiRawImage> currentWeaponIcon;
    ref<sceneObject> attachmentPanel, rightAttachmentPanel, leftAttachmentPanel;
    ref<uiText> attachmentAmmoText, rigthAttachmentAmmoText, leftAttachmentAmmoText;
    ref<uiRawImage> currentAttachmentIcon, currentRightAttachmentIcon, currentLeftAttachmentIcon;
    bool weaponCursorActive = true, useWeaponCursorUnableToShootThirdPerson = true, useWeaponCursorUnableToShootFirstPerson = false;
    ref<sceneObject> weaponCursor, weaponCursorRegular, weaponCursorAimingInFirstPerson, weaponCursorUnableToShoot, weaponCustomReticle;
    ref<uiRect> cursorRectTransform;  ///< Where one aims on a fixed view.
    bool showDebugLog = false;

    // The character's other parts
    ref<playerController> playerManager;
    ref<playerCamera> playerCameraManager;
    ref<headBob> headBobManager;
    ref<playerInputManager> playerInput;
    ref<IKSystem> IKManager;
    ref<upperBodyRotationSystem> upperBodyRotationManager;
    ref<headTrack> headTrackManager;
    ref<grabObjects> grabObjectsManager;
    ref<gameManager> gameSystemManager;
    ref<inventoryManager> playerInventoryManager;
    ref<inventoryListManager> mainInventoryListManager;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<menuPause> pauseManager;
    ref<ragdollActivator> ragdollManager;
    ref<playerScreenObjectivesSystem> playerScreenObjectivesManager;
    ref<weaponListManager> mainWeaponListManager;
    ref<simpleSniperSightSystem> mainSimpleSniperSightSystem;
    ref<objectTransformData> mainObjectTransformData;  ///< Where tools keep the place that was copied last.
    ref<collider> mainCollider;
    ref<transform> mainCameraTransform;
    ref<camera> mainCamera, weaponsCamera;  ///< The second draws weapons in first person.
};
