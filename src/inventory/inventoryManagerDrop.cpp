// Back into the world, or away for good.
#include "blocks/reach.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/chestSystem.h"

namespace {
/// The ground before a character. Items become pickups there, each by itself or all in one.
class groundContainer : public itemContainer {
public:
    groundContainer(inventoryManager& inventory, const transform& body) : inventory_(inventory), body_(body) {}

    int amountOf(const inventoryInfo&) override { return 0; }

    int acceptedAmount(const inventoryInfo& item, int amount) override { return pickupTemplateOf(item) ? amount : 0; }

    void remove(const shared<inventoryInfo>&, int) override {}

    void add(const inventoryInfo& item, int amount) override {
        const bool inOnePickup = inventory_.setTotalAmountWhenDropObject && !item.isMeleeWeapon;  // blades lie there one by one
        const auto itemCopy = std::make_shared<inventoryInfo>(item);
        for (int i = 0; i < (inOnePickup ? 1 : amount); ++i) {
            const vector3 scatterOffset =
                    amount > 1 && !item.isWeapon ? randomInUnitSphere() * inventory_.maxRadiusToInstantiate : vector3();
            inventory_.spawnPickup(pickupTemplateOf(item), dropPosition(body_, scatterOffset), inOnePickup ? amount : 1, itemCopy);
            if (inventory_.lastObjectDropped && item.isWeapon) inventory_.lastObjectDropped->transform.setRotation(dropRotation(body_));
        }
    }

private:
    ref<sceneObject> pickupTemplateOf(const inventoryInfo& item) const {
        const ref<sceneObject> own = inventory_.worldTemplateOf(item);
        return own ? own : inventory_.emptyInventoryTemplate;
    }

    inventoryManager& inventory_;
    const transform& body_;
};
}

void inventoryManager::dropCurrentObject(bool instantiateInventoryObjectTemplate) {
    const sharedItem item = currentInventoryObject;
    if (item && (instantiateInventoryObjectTemplate ? item->canBeDropped : item->canBeDiscarded))
        dropOrDiscard(item, numberOfObjectsToUse, instantiateInventoryObjectTemplate);
    disableNumberOfObjectsToUseMenu();
    resetNumberOfObjectsToUse();
}

void inventoryManager::dropAllUnitsObjectAtOnce() {
    setAllAmountObjectToUse();
    dropCurrentObject(true);
}

void inventoryManager::discardCurrentObject() {
    setAllAmountObjectToUse();
    dropCurrentObject(false);
}

void inventoryManager::dropOrDiscard(sharedItem item, int amount, bool isDrop) {
    if (item->amount < 1 || isPickupBeingExamined(item) || !isOwnRecord(*item)) return;
    const bool removesInfiniteItem = item->infiniteAmount && dropSingleObjectOnInfiniteAmount && amount >= item->amount;
    const int droppedAmount = std::min(amount, item->amount);
    infiniteContainer sink;
    if ((isDrop ? moveToGround(*this, item, droppedAmount) : moveItems(*this, sink, item, droppedAmount)) < 1) return;
    if (removesInfiniteItem) {
        item->amount = 0;
        clearRecord(item);
        hasRemovedItems = true;
        contentsChanged();
    } else if (item->amount > 0 && combineElementsAtDrop && !infiniteAmountPerSlot) refillStack(item);
}

int inventoryManager::moveToGround(itemContainer& from, const sharedItem& item, int amount) {
    const ref<sceneObject> owner = character();
    groundContainer ground(*this, owner ? owner->transform : object().transform);
    return moveItems(from, ground, item, amount);
}

/// From a later stack that is not full, else from the last full one.
void inventoryManager::refillStack(const sharedItem& record) {
    const auto recordPosition = std::find(inventoryList.begin(), inventoryList.end(), record);
    if (recordPosition == inventoryList.end()) return;
    const auto isDonor = [&](const sharedItem& s, bool full) {
        return s->Name == record->Name && s->amount > 0 && (full ? s->amount == amountPerSlot : s->amount < amountPerSlot);
    };
    auto source = std::find_if(recordPosition + 1, inventoryList.end(), [&](const sharedItem& s) { return isDonor(s, false); });
    if (source == inventoryList.end())
        for (auto s = inventoryList.end(); s != recordPosition + 1 && source == inventoryList.end();)
            if (isDonor(*--s, true)) source = s;
    if (source == inventoryList.end()) return;
    const sharedItem donor = *source;
    const int movedAmount = std::min(spaceInStack(*record), donor->amount);
    record->amount += movedAmount;
    donor->amount -= movedAmount;
    if (donor->amount < 1) clearRecord(donor);
    hasRemovedItems = true;
    contentsChanged();
}

void inventoryManager::dropObject(ref<sceneObject> currentInventoryObjectTemplate, vector3 positionToInstantiate, int amount) {
    if (currentInventoryObject) spawnPickup(currentInventoryObjectTemplate, positionToInstantiate, amount, currentInventoryObject);
}

void inventoryManager::spawnPickup(ref<sceneObject> pickupTemplate, vector3 position, int amount, shared<inventoryInfo> item) {
    lastObjectDropped = inventoryListManager::spawnInventoryObject(pickupTemplate, position, amount, item);
    if (lastObjectDropped) chestSystem::putBack(lastObjectDropped);
    checkObjectDroppedEvent(lastObjectDropped);
}

void inventoryManager::checkObjectDroppedEvent(ref<sceneObject> currentObjectDropped) {
    if (const auto item = currentObjectDropped ? currentObjectDropped->getBelow<inventoryObject>(true) : nullptr)
        item->eventOnDropObjectNewBehaviour(character());
}

/// Only one that is equipped.
void inventoryManager::dropEquipByName(const std::string& equipName, int amount, bool instantiateInventoryObjectTemplate) {
    ensureInitialized();
    for (std::size_t i = inventoryList.size(); i-- > 0;) {
        const sharedItem item = inventoryList[i];
        if (!item->canBeEquiped || !item->isEquiped || item->Name != equipName) continue;
        dropOrDiscard(item, amount, instantiateInventoryObjectTemplate);
        if (item->amount > 0) handleUnequipped(item);  // the one in use is gone, others like it are left
        return;
    }
}

void inventoryManager::dropAllInventory() {
    for (const auto& s : std::vector(inventoryList))
        if (s->amount > 0) dropOrDiscard(s, s->amount, true);
}

void inventoryManager::carryPhysicalObjectFromInventory() {
    const sharedItem item = currentInventoryObject;
    if (!item || isPickupBeingExamined(item)) return;
    lastObjectDropped = nullptr;
    dropOrDiscard(item, item->amount, true);
    const ref<sceneObject> dropped = lastObjectDropped;
    openOrCloseInventory(false);
    if (const auto droppedItem = dropped ? dropped->getBelow<inventoryObject>(true) : nullptr)
        droppedItem->carryPhysicalObjectFromInventory(character());
}
