#pragma once
#include "platform/scene/component.h"

class inventoryMenuIconElement;
class soundClip;
class texture;
class uiButton;
class weaponObjectInfo;
struct persistanceWeaponAttachmentPlaceInfo;
struct vendorObjectSlotPanelInfo;

/// What all items of a kind have in common.
struct itemDefinition {
    std::string Name = "New Object";
    ref<sceneObject> inventorySceneObject;  ///< Its model; also says which kind it is.
    std::string objectInfo = "New Description";
    ref<texture> icon;
    bool infiniteAmount = false;           ///< Using it up leaves one.
    bool storeTotalAmountPerUnit = false;  ///< Boxes are opened when they are taken: what counts is their content.
    bool showAmountPerUnitInAmountText = false;
    bool canBeUsed = false, canBeEquiped = false, canBeDropped = false, canBeCombined = false;
    bool useNewBehaviorOnUse = false;     ///< It knows by itself what using it does; otherwise a device must want it.
    std::string newBehaviorOnUseMessage;  ///< "-AMOUNT-" is how much was used.
    std::string newBehaviorOnUnableToUseMessage;
    bool useNewBehaviorOnCombine = false;
    std::string newBehaviorOnCombineMessage;  ///< "-OBJECT-" is the other thing.
    bool useOneUnitOnNewBehaviourCombine = true;
    bool useSoundOnUseObject = false;
    ref<soundClip> soundOnUseObject;
    bool isEquiped = false;
    bool isWeapon = false, isMeleeWeapon = false;      ///< Melee weapons are both.
    ref<sceneObject> objectToCombine, combinedObject;  ///< With what, and what becomes of the two.
    std::string combinedObjectMessage;
    bool canBeDiscarded = false, canBeSold = true;
    float vendorPrice = 0;
    bool infiniteVendorAmountAvailable = false;
    std::string categoryName;
    int categoryIndex = 0, elementIndex = 0;  ///< Its place in the catalogue.
    float sellPrice = 0;
    bool useMinLevelToBuy = false;
    float minLevelToBuy = 0;
    float weight = 0;                                           ///< Of one, or of a box.
    bool spawnObject = false, cantBeStoredOnInventory = false;  ///< Bought, it is laid before the shop.
    bool canBeHeld = false;                                     ///< In the hands.
    bool canBePlaceOnQuickAccessSlot = false;

    bool isFireWeapon() const { return isWeapon && !isMeleeWeapon; }
};

/// So many items of a kind: an inventory's slot, what lies on a shelf or on the ground, an entry of the catalogue.
/// Without any it is an empty slot.
struct inventoryInfo : itemDefinition {
    int amount = 0;
    int amountPerUnit = 0;           ///< In each box.
    int projectilesInMagazine = -1;  ///< Of a firearm that is not equipped; -1: as it comes. While it is, the weapon itself knows.
    std::vector<shared<persistanceWeaponAttachmentPlaceInfo>> attachments;  ///< What sits on it, if somebody has had it.
    ref<weaponObjectInfo> mainWeaponObjectInfo;                             ///< That firearm or melee weapon, once it is there.
    ref<uiButton> button;
    ref<inventoryMenuIconElement> menuIconElement;  ///< Shows it in the menu.
    ref<sceneObject> inventoryObjectTemplate;       ///< What lies in the world.
    shared<vendorObjectSlotPanelInfo> currentVendorObjectSlotPanelInfo;
    ref<sceneObject> emptyInventoryTemplate;

    inventoryInfo() = default;

    /// The same things elsewhere: whoever shows the original does not show them.
    inventoryInfo(const inventoryInfo& obj)
        : itemDefinition(obj),
          amount(obj.amount),
          amountPerUnit(obj.amountPerUnit),
          projectilesInMagazine(obj.projectilesInMagazine),
          attachments(obj.attachments),
          mainWeaponObjectInfo(obj.mainWeaponObjectInfo),
          button(obj.button) {}

    inventoryInfo& operator=(const inventoryInfo&) = delete;

    void resetInventoryInfo();  ///< An empty slot again.
    /// Turns the one into the kind of the other; how many there are is for the caller to say.
    shared<inventoryInfo> copyInventoryObject(shared<inventoryInfo> objectToStore, shared<inventoryInfo> objectToCopy);

    bool hasWeaponState() const { return projectilesInMagazine >= 0; }  ///< A firearm with rounds and attachments of its own.

    void copyWeaponState(const inventoryInfo& other) {
        projectilesInMagazine = other.projectilesInMagazine, attachments = other.attachments;
    }

    /// How much is in a box of it; 1 for all else.
    int piecesPerBox() const { return storeTotalAmountPerUnit && amountPerUnit > 0 ? amountPerUnit : 1; }
};
