#pragma once
#include "platform/scene/component.h"

struct inventoryInfo;

/// What a character carries.
class inventoryManager : public component {
public:
    void addInventoryExtraSpace(int amount);
    bool existInventoryInfoFromName(const std::string& objectName);
    std::shared_ptr<inventoryInfo> getInventoryInfoByName(const std::string& objectName);   ///< The catalogue's own record.
    ref<sceneObject> getInventoryTemplate(ref<sceneObject> inventorySceneObject);
    bool checkIfObjectCanBeStored(ref<sceneObject> inventoryObjectMesh, int amountToStore);
    int getInventoryObjectAmountByName(const std::string& objectName);                       ///< Of all slots; -1 without any.
    void removeObjectAmountFromInventoryByName(const std::string& objectName, int amountToMove);
    void useAmmoFromInventory(const std::string& weaponName, int amountToUse);
    void tryToPickUpObjectByName(const std::string& objectName);
    void unEquipObjectByName(const std::string& objectToUnequipName);
    void dropEquipByName(const std::string& equipName, int amount, bool createsPickup);
    void checkObjectDroppedEvent(ref<sceneObject> currentObjectDropped);
    std::string getFirstSingleWeaponSlot(const std::string& weaponNameToAvoid);

    // The slots beside it
    void showWeaponSlotsParentWhenWeaponSelected(int slotIndex);
    void checkToEnableOrDisableWeaponSlotsParentOutOfInventory(bool state);
    void updateDualWeaponSlotInfo(const std::string& right, const std::string& left);
    void updateSingleWeaponSlotInfo(const std::string& right, const std::string& left);
    void updateSingleWeaponSlotInfoWithoutAddingAnotherSlot(const std::string& newRighWeaponName);
    void updateWeaponCurrentlySelectedIcon(int index, bool state);
    void disableCurrentlySelectedIcon();
    int tryToPickUpObject(std::shared_ptr<inventoryInfo> inventoryObjectToPickup);           ///< Answers how many it took.
};
