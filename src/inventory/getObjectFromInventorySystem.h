#pragma once
#include "platform/scene/component.h"

class inventoryManager;

/// Asks whether a character has a thing, and takes some of it.
class getObjectFromInventorySystem : public component {
public:
    std::string inventoryObjectName;
    bool useInfiniteObjects = false;  ///< There is always one.
    event<> eventOnObjectFoundOnInventory, eventOnObjectNotFoundOnInventory, eventOnAmountAvailable, eventOnAmountNotAvailable;
    ref<inventoryManager> mainInventoryManager;

    void checkIfObjectFoundOnInventory();
    void useInventoryObject(int amountToUse);
};
