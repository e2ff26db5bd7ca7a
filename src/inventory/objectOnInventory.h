#pragma once
#include "platform/scene/component.h"

class inventoryObject;
struct inventoryInfo;

/// What a kind of thing does for whoever has it. It stands on the thing's template and serves everybody from there: who
/// acts comes with each call. A use reports how many it took; nothing else removes them.
class objectOnInventory : public component {
public:
    ref<inventoryObject> mainInventoryObject;
    bool useOnlyAmountNeeded = false;  ///< No more than does any good.
    bool closeInventoryOnObjectUsed = false;
    bool useRemoteEvent = false;
    std::vector<std::string> remoteEventList;  ///< Of the character.
    bool useAbilitiesListToEnableOnUseInventoryObject = false;
    std::vector<std::string> abilitiesListToEnableOnUseInventoryObject;  ///< These end with a use.
    bool activateAbilityOnUseInventoryObject = false;
    std::string abilityNameToActiveOnUseInventoryObject;
    bool abilityIsTemporallyActivated = false;
    bool checkIfAbilityIsNotActiveOrOnCoolDown = false;  ///< Else it can't be used.

    virtual void activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse);
    virtual void activateCombineObjectActionOnInventory(ref<sceneObject> currentPlayer, shared<inventoryInfo> inventoryInfoToUse);
    virtual void carryPhysicalObjectFromInventory(ref<sceneObject> currentPlayer);
    virtual void eventOnPickObject(ref<sceneObject> currentPlayer);
    virtual void eventOnDropObject(ref<sceneObject> currentPlayer);
    virtual void checkRemoteEvents(ref<sceneObject> currentPlayer);
    virtual bool setObjectEquippedStateOnInventory(ref<sceneObject> currentPlayer, bool state);  ///< False: it can't.
    virtual void checkIfEnableAbilitiesOnUseInventoryObject(ref<sceneObject> currentPlayer);
    virtual void checkIfActivateAbilitiesOnUseInventoryObject(ref<sceneObject> currentPlayer);
    virtual bool checkIfAbilitiesOnUseOrCooldown(ref<sceneObject> currentPlayer);

protected:
    void reportAmountUsed(const ref<sceneObject>& player, int amountUsed);  ///< To the player's inventory.
    void closeMenuIfWanted(const ref<sceneObject>& player, int amountUsed);
    int getAmountPerUnit(const ref<sceneObject>& player) const;  ///< In one piece of what is in use: health points, units of fuel.
};

/// Another way for a thing to say whether it can be equipped.
class inventoryObjectToEquipInfo : public component {
public:
    virtual bool setObjectEquippedState(bool) { return false; }

    virtual bool isObjectEquipped() { return false; }

    virtual void updateObjectState() {}
};
