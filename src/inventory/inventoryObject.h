#pragma once
#include "platform/scene/component.h"

class objectOnInventory;
struct inventoryInfo;

/// On whatever can lie in an inventory: what it is, and who knows what using it does.
class inventoryObject : public component {
public:
    shared<inventoryInfo> inventoryObjectInfo;  ///< Its name is enough: the catalogue has the rest.
    ref<objectOnInventory> mainObjectOnInventory;
    bool useZoomRange = true;  ///< Seen closely in menus, it has limits of its own, in degrees of the view.
    float maxZoom = 30, minZoom = 100, initialZoom = 46;

    shared<inventoryInfo> completeInfo();  ///< With what the catalogue knows of it.
    void useObjectOnNewBehavior(ref<sceneObject> currentPlayer, int amountToUse);
    void combineObjectsOnNewBehavior(ref<sceneObject> currentPlayer, shared<inventoryInfo> inventoryInfoToUse);
    void carryPhysicalObjectFromInventory(ref<sceneObject> currentPlayer);
    void eventOnPickObjectNewBehaviour(ref<sceneObject> currentPlayer);
    void eventOnDropObjectNewBehaviour(ref<sceneObject> currentPlayer);
    bool setObjectEquippedStateOnInventoryOnNewBehavior(ref<sceneObject> currentPlayer, bool state);

protected:
    void dataLoaded() override;
};
