// Two things become a third, or one of them knows what to do with the other.
#include "blocks/screenParts.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryObject.h"

void inventoryManager::setCombiningObjectsState(bool state) {
    if (!currentInventoryObject || !currentInventoryObject->canBeCombined || isPickupBeingExamined(currentInventoryObject)) return;
    resetAndDisableNumberOfObjectsToUseMenu();
    setMenuMode(state ? menuModes::combining : menuModes::browsing);
    setCombineIcontPressedState(state, currentInventoryObject);
    checkInventoryOptionsOnSlot(inventoryOptionsOnSlotPanelActive);
}

void inventoryManager::setCombineIcontPressedState(bool state, shared<inventoryInfo> inventoryObjectToCombine) {
    const auto& item = inventoryObjectToCombine;
    if (item && item->menuIconElement && (item->inventorySceneObject || !state))
        ::setActiveIfPresent(item->menuIconElement->combineIcon, state);
}

void inventoryManager::disableObjectsToCombineIcon() {
    setCombineIcontPressedState(false, firstObjectToCombine);
    setCombineIcontPressedState(false, secondObjectToCombine);
}

void inventoryManager::refuseToCombine(const std::string& why) {
    showObjectMessage(why, combineObjectMessageTime, combinedObjectMessage);
    checkCurrentUseInventoryObject();
    disableObjectsToCombineIcon();
    firstObjectToCombine = secondObjectToCombine = nullptr;
}

void inventoryManager::combineCurrentObject() {
    if (menuMode == menuModes::combining) setMenuMode(menuModes::browsing);
    const sharedItem first = firstObjectToCombine, second = secondObjectToCombine;
    const bool areDistinct = first && second && first != second;
    if (areDistinct && first->inventorySceneObject && second->inventorySceneObject) return combine(first, second);
    disableObjectsToCombineIcon();  // that was an empty slot
    firstObjectToCombine = secondObjectToCombine = nullptr;
}

void inventoryManager::combine(const sharedItem& first, const sharedItem& second) {
    const bool usesBehaviour = first->useNewBehaviorOnCombine || second->useNewBehaviorOnCombine;
    const bool isMatch = first->objectToCombine == second->inventorySceneObject || first->inventorySceneObject == second->objectToCombine;
    if (!first->canBeCombined || !second->canBeCombined || !(usesBehaviour || isMatch)) return refuseToCombine(unableToCombineMessage);

    const sharedItem source = first->useNewBehaviorOnCombine ? first : second, partner = source == first ? second : first;
    const auto behavior = usesBehaviour ? findCombineBehavior(source, partner) : nullptr;
    const ref<sceneObject>& product = first->combinedObject ? first->combinedObject : second->combinedObject;
    const auto productItem = usesBehaviour || !product ? nullptr : product->getBelow<inventoryObject>(true);
    const sharedItem result = productItem ? productItem->completeInfo() : nullptr;
    if (usesBehaviour ? !behavior : !result || !mainInventoryListManager->entryOf(*result)) return refuseToCombine(unableToCombineMessage);
    const auto becomesEmpty = [](const sharedItem& s) { return s->amount == 1 && !s->infiniteAmount; };
    if (!infiniteSlots && !becomesEmpty(first) && !becomesEmpty(second) && getNumberOfFreeSlots() < 1)
        return refuseToCombine(notEnoughSpaceToCombineMessage);

    showObjectMessage(second->combinedObjectMessage, combineObjectMessageTime, combinedObjectMessage);
    disableObjectsToCombineIcon();
    if (usesBehaviour) {
        firstObjectCombinedOnNewBehavior = source;
        secondObjectCombinedOnNewBehavior = partner;
        return behavior->combineObjectsOnNewBehavior(character(), source);
    }
    firstObjectToCombine = secondObjectToCombine = nullptr;
    remove(first, 1);
    remove(second, 1);
    addObjectToInventory(result, result->piecesPerBox(), -1);
    contentsChanged();
    for (const auto& s : inventoryList)
        if (isStackOf(*s, *result) && s->button) return getPressedButton(s->button);
}

ref<inventoryObject> inventoryManager::findCombineBehavior(const sharedItem& source, const sharedItem& partner) {
    if (source->objectToCombine && partner->objectToCombine) return partner->objectToCombine->getBelow<inventoryObject>(true);
    return inventoryObjectOf(*source);
}

void inventoryManager::setCombineObjectsWithNewBehaviorResult(int amountPicked, bool combinedSuccessfully) {
    const sharedItem source = std::exchange(firstObjectCombinedOnNewBehavior, nullptr),
                     partner = std::exchange(secondObjectCombinedOnNewBehavior, nullptr);
    firstObjectToCombine = secondObjectToCombine = nullptr;
    if (!source || !partner) return;
    if (!combinedSuccessfully) showObjectMessage(unableToCombineMessage, usedObjectMessageTime);
    else if (amountPicked < 1)
        showObjectMessage(replaceAll(canBeCombinedButObjectIsFullMessage, "-OBJECTNAME-", partner->Name), usedObjectMessageTime);
    else {
        const bool takesOne = source->useOneUnitOnNewBehaviourCombine;
        const std::string message = replaceAll(replaceAll(source->newBehaviorOnCombineMessage, "-OBJECT-", partner->Name), "-AMOUNT-",
                toText(takesOne ? source->amountPerUnit : amountPicked));
        infiniteContainer sink;
        moveItems(*this, sink, source, takesOne ? 1 : amountPicked);
        return showObjectMessage(message, usedObjectMessageTime);
    }
    eventOnClickInventoryChange();
    if (combinedSuccessfully) eventOnInventoryListChange();
}
