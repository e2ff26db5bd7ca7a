// Back into the world, or away for good.
#include "blocks/reach.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"

namespace {
/// The ground before somebody. What comes there lies there, each by itself or all in a heap.
class groundBefore : public thingHolder {
public:
    groundBefore(inventoryManager& who, const transform& body) : who_(who), body_(body) {}
    int has(const inventoryInfo&) override { return 0; }
    int hasRoomFor(const inventoryInfo& what, int amount) override { return templateOf(what) ? amount : 0; }
    void give(const shared<inventoryInfo>&, int) override {}
    void take(const inventoryInfo& what, int amount) override {
        const bool isHeap = who_.setTotalAmountWhenDropObject;
        const auto kind = std::make_shared<inventoryInfo>(what);
        for (int i = 0; i < (isHeap ? 1 : amount); ++i) {
            const vector3 scattered = amount > 1 ? randomInUnitSphere() * who_.maxRadiusToInstantiate : vector3();
            who_.layDown(templateOf(what), placeBefore(body_, scattered), isHeap ? amount : 1, kind);
        }
    }

private:
    ref<sceneObject> templateOf(const inventoryInfo& what) const {
        const ref<sceneObject> own = who_.templateOf(what);
        return own ? own : who_.emptyInventoryTemplate;
    }
    inventoryManager& who_;
    const transform& body_;
};
}

void inventoryManager::dropCurrentObject(bool instantiateInventoryObjectTemplate) {
    const slot its = currentInventoryObject;
    if (its && (instantiateInventoryObjectTemplate ? its->canBeDropped : its->canBeDiscarded)) drop(its, numberOfObjectsToUse, instantiateInventoryObjectTemplate);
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
void inventoryManager::drop(slot its, int amount, bool spawns) {
    if (its->amount < 1 || isOffered(its) || !isSlot(*its)) return;
    const bool goesForGood = its->infiniteAmount && dropSingleObjectOnInfiniteAmount && amount >= its->amount;
    const int dropped = std::min(amount, its->amount);
    const ref<sceneObject> who = character();
    groundBefore ground(*this, who ? who->transform : object().transform);
    elsewhere away;
    if (moveThings(*this, spawns ? static_cast<thingHolder&>(ground) : away, its, dropped) < 1) return;
    if (goesForGood) {
        its->amount = 0;
        emptySlot(its);
        hasGivenAway = true;
        settle();
    } else if (its->amount > 0 && combineElementsAtDrop && !infiniteAmountPerSlot) refill(its);
}
/// From a later stack that is not full, else from the last full one.
void inventoryManager::refill(const slot& record) {
    const auto from = std::find(inventoryList.begin(), inventoryList.end(), record);
    if (from == inventoryList.end()) return;
    const auto fits = [&](const slot& s, bool full) { return s->Name == record->Name && s->amount > 0 && (full ? s->amount == amountPerSlot : s->amount < amountPerSlot); };
    auto source = std::find_if(from + 1, inventoryList.end(), [&](const slot& s) { return fits(s, false); });
    if (source == inventoryList.end()) for (auto s = inventoryList.end(); s != from + 1 && source == inventoryList.end();) if (fits(*--s, true)) source = s;
    if (source == inventoryList.end()) return;
    const slot giver = *source;
    const int part = std::min(roomIn(*record), giver->amount);
    record->amount += part;
    giver->amount -= part;
    if (giver->amount < 1) emptySlot(giver);
    hasGivenAway = true;
    settle();
}

void inventoryManager::dropObject(ref<sceneObject> currentInventoryObjectTemplate, vector3 positionToInstantiate, int amount) {
    if (currentInventoryObject) layDown(currentInventoryObjectTemplate, positionToInstantiate, amount, currentInventoryObject);
}
void inventoryManager::layDown(ref<sceneObject> pickup, vector3 place, int amount, shared<inventoryInfo> what) {
    lastObjectDropped = inventoryListManager::spawnInventoryObject(pickup, place, amount, what);
    checkObjectDroppedEvent(lastObjectDropped);
}
void inventoryManager::checkObjectDroppedEvent(ref<sceneObject> currentObjectDropped) {
    if (const auto its = currentObjectDropped ? currentObjectDropped->getBelow<inventoryObject>(true) : nullptr) its->eventOnDropObjectNewBehaviour(character());
}
/// Nothing when the pockets know nothing of it.
void inventoryManager::dropEquipByName(const std::string& equipName, int amount, bool instantiateInventoryObjectTemplate) {
    build();
    for (std::size_t i = inventoryList.size(); i-- > 0;) {
        const slot its = inventoryList[i];
        if (!its->canBeEquiped || !its->isEquiped || its->Name != equipName) continue;
        drop(its, amount, instantiateInventoryObjectTemplate);
        if (its->amount > 0) showUnequipped(its);          // the one in use is gone, its like are in the pockets
        return;
    }
}
void inventoryManager::dropAllInventory() { for (const auto& s : std::vector(inventoryList)) if (s->amount > 0) drop(s, s->amount, true); }
void inventoryManager::carryPhysicalObjectFromInventory() {
    const slot its = currentInventoryObject;
    if (!its || isOffered(its)) return;
    lastObjectDropped = nullptr;
    drop(its, its->amount, true);
    const ref<sceneObject> thing = lastObjectDropped;
    openOrCloseInventory(false);
    if (const auto laid = thing ? thing->getBelow<inventoryObject>(true) : nullptr) laid->carryPhysicalObjectFromInventory(character());
}
