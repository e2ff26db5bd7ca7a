#pragma once
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryListElement.h"

class IKWeaponSystem;
class inventoryBankUISystem;
class inventoryListManager;
class inventoryMenuPanelsSystem;
class inventoryQuickAccessSlotsSystem;
class inventorySlotOptionsButtons;
class inventoryWeightManager;
class meleeWeaponsGrabbedManager;
class pickUpObject;
class playerController;
class playerInventoryCategoriesListManager;
class playerWeaponsManager;
class soundSource;
class playerWeaponSystem;
class soundClip;
class texture;
class uiButton;
class uiImage;
class uiRawImage;
class uiRect;
class uiScrollBar;
class uiScrollView;
class uiText;
class useInventoryObject;
class vendorUISystem;
struct quickAccessSlotInfo;

/// A character's slots, and what they begin with.
struct inventorySlotSettings {
    std::vector<shared<inventoryInfo>> inventoryList;   ///< The slots, in the order of the menu.
    ref<sceneObject> inventoryListContent, objectIcon;  ///< Where their icons hang, and the pattern for these.
    bool infiniteSlots = false;                         ///< As many as it takes, none of them empty.
    int inventorySlotAmount = 0;
    bool infiniteAmountPerSlot = false;
    int amountPerSlot = 0;  ///< More of a kind take another slot.
    std::string nonNeededAmountAvaliable, weightLimitReachedMessage, objectTooMuchHeavyToCarryMessage;
    bool checkWeightLimitToPickObjects = false;
    ref<inventoryWeightManager> mainInventoryWeightManager;
    ref<inventoryBankUISystem> mainInventoryBankUISystem;
    ref<vendorUISystem> mainVendorUISystem;
    ref<playerWeaponsManager> weaponsManager;
    ref<meleeWeaponsGrabbedManager> mainMeleeWeaponsGrabbedManager;
    ref<inventoryListManager> mainInventoryListManager;
    ref<inventoryQuickAccessSlotsSystem> mainInventoryQuickAccessSlotsSystem;
    /// What is hidden by the chosen categories stays hidden.
    ref<playerInventoryCategoriesListManager> mainPlayerInventoryCategoriesListManager;
    bool equipWeaponsWhenPicked = false, equipPickedWeaponOnlyItNotPreviousWeaponEquipped = false;
    bool showInventoryObjectsName = true, showObjectAmountIfEqualOne = true;
    int customAmountToUse = 1;  ///< Of the next thing that is taken by its name.

    ref<sceneObject> mainInventoryManagerTemplate;
    std::vector<shared<inventoryListElement>> inventoryListManagerList;
    std::vector<std::string> inventoryManagerListString;  ///< For tools, like the next.
    std::vector<shared<inventoryManagerStringInfo>> inventoryManagerStringInfoList;
    bool loadCurrentPlayerInventoryFromSaveFile = false, saveCurrentPlayerInventoryToSaveFile = false;
    bool useEventIfSystemDisabled = false;
    event<> eventIfSystemDisabled;
    bool showDebugPrint = false;

    std::vector<ref<inventoryMenuIconElement>> menuIconElementList;  ///< One for each slot.
    shared<inventoryInfo> duplicateObject, currentPickUpObjectInfo;
    int loop = 0, inventoryAmountNotTaken = 0;
    std::string lastInventoryObjectPickedName;
    bool initializingInventory = false, mainInventoryManagerFound = false;
};

/// What a character can do with things.
struct inventoryActionSettings {
    bool dropSingleObjectOnInfiniteAmount = true;  ///< Dropping a whole infinite stack ends it.
    ref<sceneObject> emptyInventoryTemplate;       ///< For things that have no look of their own in the world.
    std::string unableToUseObjectMessage, objectNotFoundMessage, cantUseThisObjectHereMessage;
    ref<sceneObject> combinedObjectMessage;
    float combineObjectMessageTime = 0;
    std::string unableToCombineMessage, notEnoughSpaceToCombineMessage;
    std::string canBeCombinedButObjectIsFullMessage = "These objects can be combined, but -OBJECTNAME- is full";
    bool combineElementsAtDrop = false;          ///< Later stacks refill the one that something was dropped from.
    bool storePickedWeaponsOnInventory = false;  ///< Firearms take slots, too; the weapons manager must agree.
    bool changeToMeleeWeaponsModeWhenPickingMeleeWeapon = false, changeToFireWeaponsModeWhenPickingFireWeapon = false;
    float maxRadiusToInstantiate = 1;                 ///< Metres over which several things scatter.
    bool setTotalAmountWhenDropObject = false;        ///< They lie in one heap.
    bool useOnlyWhenNeededAmountToUseObject = false;  ///< A device takes all that it needs, or nothing.
    bool activeNumberOfObjectsToUseMenu = false;      ///< The player says how many.
    ref<sceneObject> numberOfObjectsToUseMenu;
    ref<uiRect> numberOfObjectsToUseMenuRectTransform, numberOfObjectsToUseMenuPosition, numberOfObjectsToDropMenuPosition;

    shared<inventoryInfo> firstObjectToCombine, secondObjectToCombine;
    shared<inventoryInfo> firstObjectCombinedOnNewBehavior, secondObjectCombinedOnNewBehavior;  ///< Whose behaviour runs, and the other.
    ref<sceneObject> currentUseInventorySceneObject;                                            ///< The device that waits for things.
    ref<useInventoryObject> currentUseInventoryObject;
    ref<IKWeaponSystem> currentIKWeaponSystem;
    ref<sceneObject> lastObjectDropped;
    bool usingCurrentObjectFromQuickAccessSlotsInventory = false;
    std::vector<shared<quickAccessSlotInfo>> quickAccessSlotInfoList;
    bool activatingDualWeaponSlot = false;  ///< The next firearm makes a pair with another.
    std::string currentRighWeaponName, currentLeftWeaponName;
};

/// The menu.
struct inventoryMenuSettings {
    bool inventoryEnabled = false, openInventoryMenuEnabled = true;
    ref<sceneObject> inventoryPanel;
    ref<uiScrollView> inventoryListScrollRect;
    ref<sceneObject> equipButton, unequipButton;
    ref<sceneObject> examineObjectPanel;
    ref<uiText> examineObjectName, examineObjectDescription;
    ref<sceneObject> takeObjectInExaminePanelButton;
    ref<uiText> currentObjectName, currentObjectInfo;
    ref<uiRawImage> objectImage;
    color buttonUsable, buttonNotUsable;
    ref<sceneObject> usedObjectMessage;
    float usedObjectMessageTime = 0;
    ref<sceneObject> fullInventoryMessage;
    float fullInventoryMessageTime = 2;
    ref<uiScrollBar> inventorySlotsScrollbar, inventoryObjectInforScrollbar;
    bool usedByAI = false;
    ref<playerController> playerControllerManager;
    bool examineObjectBeforeStoreEnabled = false;  ///< What lies about is looked at before it is taken.
    ref<inventoryMenuPanelsSystem> mainInventoryMenuPanelsSystem;
    ref<uiImage> useButtonImage, equipButtonImage, unequipButtonImage, dropButtonImage, combineButtonImage, examineButtonImage,
            discardButtonImage, dropAllUnitsObjectButtonImage;
    bool selectFirstInventoryObjectWhenOpeningMenu = true;
    float distanceToPlaceObjectInCamera = 10, placeObjectInCameraSpeed = 10;  ///< It slides in from so far …
    int numberOfRotationsObjectInCamera = 3;
    float placeObjectInCameraRotationSpeed = 0.02f;  ///< … and turns for so many seconds.
    float extraCameraFovOnExamineObjects = 20;
    bool useInventoryOptionsOnSlot = false;  ///< What can be done stands beside the slot.
    ref<uiRect> inventoryOptionsOnSlotPanel;
    ref<inventorySlotOptionsButtons> mainInventorySlotOptionsButtons;
    event<> eventOnInventoryInitialized, eventOnClickInventoryChange, eventOnInventorySlotSelected, eventOnInventorySlotUnSelected,
            eventOnInventoryClosed, eventOnInventoryOpened, eventOnInventoryListChange;
    bool useAudioSounds = false;
    ref<soundSource> mainAudioSource;

    bool inventoryOpened = false, examiningObject = false, combiningObjects = false;  ///< Read only: the menu's state sets them.
    ref<sceneObject> previousMessagePanel;
    ref<pickUpObject> currentPickupObject;
    bool inventoryOptionsOnSlotPanelActive = false;
    ref<uiRect> inventoryOptionsOnSlotPanelTargetToFollow;
    float currentTimeTime = 0;
};
