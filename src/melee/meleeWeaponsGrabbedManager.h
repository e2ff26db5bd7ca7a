#pragma once
#include "platform/scene/component.h"

class grabbedObjectMeleeAttackSystem;
class grabObjects;
class grabPhysicalObjectMeleeAttackSystem;
class inventoryManager;
class playerInputManager;
class weaponObjectInfo;

/// A weapon that somebody owns: in his hands, or put away, when a copy of its mesh hangs on his body.
struct meleeWeaponGrabbedInfo {
    std::string Name;
    bool weaponInstantiated = false;  ///< It has existed.
    ref<sceneObject> weaponStored;
    bool canBeSpawnedInfiniteTimes = false;  ///< Lost, it is made anew.
    bool isCurrentWeapon = false, carryingWeapon = false;
    int weaponTemplateIndex = -1;
    bool hideWeaponMeshWhenNotUsed = false, objectThrown = false;
    ref<sceneObject> weaponMesh;  ///< That copy.
};

struct meleeWeaponTemplateInfo {
    std::string Name;
    ref<sceneObject> weaponTemplate;
    int weaponTemplateIndex = 0;
};

struct shieldGrabbedInfo {
    std::string Name;
    bool shieldInstantiated = false;
    ref<sceneObject> shieldStored;
    bool isCurrentShield = false;
    int shieldTemplateIndex = -1;
    bool hideWeaponMeshWhenNotUsed = false, equipShieldWhenPickedIfNotShieldEquippedPrevioulsy = false;
    bool useEventsOnEquipShieldChangeState = false;
    event<> eventOnEquipShield, eventOnUnequippShield;
};

struct shieldTemplateInfo {
    std::string Name;
    ref<sceneObject> shieldTemplate;
    ref<transform> shieldHandMountPointTransformReference, shieldBackMountPointTransformReference;
    int shieldTemplateIndex = 0;
    bool equipShieldWhenPickedIfNotShieldEquippedPrevioulsy = false;
};

/// The melee weapons and shields that a character owns. The hands hold what is drawn; one at most is current. Drawing and sheathing
/// are here, shields and the pockets' side (equipping, storing, dropping) in files of their own.
class meleeWeaponsGrabbedManager : public component {
public:
    bool meleeWeaponsGrabbedManagerEnabled = true;
    bool meleeWeaponsGrabbedManagerActive = false;  ///< They can be drawn.
    bool storeEachGrabbedWeapon = false;            ///< Who takes one owns it.
    bool storeOnlyOneWeapon = false;                ///< And drops all others.
    bool canSpawnAnyWeaponStoredInfiniteTimes = false;
    bool storePickedWeaponsOnInventory = false;  ///< They live in the inventory.
    bool numberKeysToChangeBetweenMeleeWeaponsEnabled = true;
    bool startGameWithWeapon = false, startWithWeaponOnlyIfAlreadyAvailable = false;
    std::string weaponNameToStartGame;
    bool startGameWithShield = false;
    std::string shieldNameToStartGame;
    std::vector<shared<meleeWeaponGrabbedInfo>> meleeWeaponGrabbedInfoList;  ///< In the order of the number keys.
    std::vector<shared<meleeWeaponTemplateInfo>> meleeWeaponTemplateInfoList;
    std::vector<shared<shieldTemplateInfo>> shieldTemplateInfoList;
    std::vector<shared<shieldGrabbedInfo>> shieldGrabbedInfoList;
    bool useEventsOnStateChange = false;
    event<> eventOnStateActive, eventOnStateDeactivate;
    bool useEventsOnMeleeWeaponEquipped = false;
    event<> eventOnMeleeWeaponEquipped;  ///< Nobody calls it; a blade's eventsOnDrawMeleeWeapon are called.
    bool saveCurrentMeleeWeaponListToSaveFile = true;
    bool showDebugPrint = false;

    int currentNumberOfWeaponsAvailable = 0, currentWeaponIndex = 0;
    bool equipMeleeWeaponPaused = false;               ///< The inventory knows already.
    bool currentMeleeWeaponSheathedOrCarried = false;  ///< One is in the hand, or worn.
    bool startWithWeaponChecked = false, startWithShieldChecked = false;
    bool drawMeleeWeaponsPaused = false;
    shared<shieldGrabbedInfo> currentShieldGrabbedInfo;

    ref<playerInputManager> playerInput;
    ref<grabObjects> mainGrabObjects;
    ref<grabbedObjectMeleeAttackSystem> mainGrabbedObjectMeleeAttackSystem;
    ref<inventoryManager> mainInventoryManager;

    // Drawn and sheathed
    void checkWeaponByNumber(int currentNumberInput);
    bool checkMeleeWeaponToUse(const std::string& weaponNameToSearch, bool checkIfWeaponNotFound);
    void checkIfDrawWeapon();
    void keepWeapon(int weaponIndex);
    void drawOrKeepMeleeWeapon(bool checkIfInputActive);

    void inputDrawOrKeepMeleeWeapon() { drawOrKeepMeleeWeapon(true); }

    void drawOrKeepMeleeWeaponWithoutCheckingInputActive() { drawOrKeepMeleeWeapon(false); }

    void keepWeaponExternally(bool checkIfInputActive);

    void checkToKeepWeapon() { keepWeaponExternally(true); }

    void checkToKeepWeaponWithoutCheckingInputActive() { keepWeaponExternally(false); }

    void disableCurrentMeleeWeapon(const std::string& weaponName);
    void enableOrDisableMeleeWeaponsGrabbedManager(bool state);

    void setDrawMeleeWeaponsPausedState(bool state) { drawMeleeWeaponsPaused = state; }

    void disableIsCurrentWeaponStateOnAllWeapons();
    void enableOrDisableMeleeWeaponMeshesOnCharacterBody(bool state);
    void checkObjectMeshToEnableOrDisable(bool enableWeaponMesh, shared<meleeWeaponGrabbedInfo> currentMeleeWeaponGrabbedInfo);

    // Owned, and in the inventory
    bool equipMeleeWeapon(const std::string& weaponNameToSearch, bool checkIfWeaponNotFound);
    bool unEquipMeleeWeapon(const std::string& weaponNameToSearch, bool dropWeaponObject);
    bool checkWeaponToSelectOnQuickAccessSlots(const std::string& weaponName);

    /// Before a fall or a device empties the hand; an empty hand keeps the note.
    void noteDrawnWeapon() {
        if (isHoldingWeapon()) notedWeapon = getCurrentWeaponName();
    }

    void drawNotedWeapon();                                 ///< Once he is up again, or done with it.
    bool isDrawnOrNoted(const std::string& weaponName);     ///< In the hand, or will be again.
    bool putAwayOrCallBack(const std::string& weaponName);  ///< What the key of its slot does while it is in use; false when it is not.
    void checkWeaponToStore(const std::string& weaponName, ref<sceneObject> weaponSceneObject);
    bool hasPlaceFor(const sceneObject& thing);  ///< In the pockets, if it belongs there; he is told if not.
    void checkToDropWeaponFromList(const std::string& weaponName);
    void updateQuickAccesSlotOnInventory(const std::string& weaponNameToSearch);

    bool isGrabObjectsEnabled() const;
    shared<meleeWeaponTemplateInfo> getWeaponTemplateByName(const std::string& weaponName) const;
    ref<weaponObjectInfo> getWeaponGrabbedByName(const std::string& weaponName);
    bool characterIsCarryingWeapon();

    bool isMeleeWeaponsGrabbedManagerActive() const { return meleeWeaponsGrabbedManagerActive; }

    std::string getCurrentWeaponName();
    std::string getCurrentWeaponActiveName() const;
    ref<sceneObject> getCurrentWeaponMeshByName(const std::string& weaponName) const;

    // Shields
    bool setShieldActiveState(bool state, const std::string& shieldName);

    void equipShield(const std::string& shieldName) { setShieldActiveState(true, shieldName); }

    void unequipeShield(const std::string& shieldName) { setShieldActiveState(false, shieldName); }

    void drawOrSheatheShield(bool state, const std::string& shieldName);
    void toggleDrawOrSheatheShield(const std::string& shieldName);
    void checkEquipShieldIfNotCarryingPreviously();

    // For tools
    void addNewMeleeWeaponTemplate(ref<sceneObject> newWeaponTemplate, const std::string& newWeaponName);
    void addNewMeleeShieldTemplate(ref<sceneObject> newShieldTemplate, const std::string& newShieldName);

protected:
    void created() override;
    void start() override;
    void frame() override;

private:
    using ownedWeapon = shared<meleeWeaponGrabbedInfo>;
    bool isHoldingWeapon() const;
    bool canChangeWeapon(bool checkIfInputActive) const;
    ref<grabPhysicalObjectMeleeAttackSystem> weaponOf(const ownedWeapon& entry) const;
    ref<sceneObject> spawn(const ref<sceneObject>& original) const;  // out of sight
    bool tryPrepareToDraw(const ownedWeapon& entry);
    bool tryTakeInHand(const ref<sceneObject>& objectToHold);
    void putAway(const ownedWeapon& entry, bool callsEvent);
    bool hasLanded(const ownedWeapon& entry) const;
    bool putAwayCurrent();  // false: there was none
    void setSheathedMeshShown(const ownedWeapon& entry, bool state);
    void makeCurrent(const ownedWeapon& entry);
    void warnOfMissingTemplate(const std::string& weaponName) const;
    ownedWeapon addOwned(const std::string& weaponName, const ref<sceneObject>& weaponObject);
    void removeFromOwned(const ownedWeapon& entry);
    bool isEmptyWeapon(const std::string& weaponName) const;
    void dropInFront(const ownedWeapon& entry);

    bool usesInventory() const { return storePickedWeaponsOnInventory && mainInventoryManager; }

    std::string notedWeapon;
};
