// Using things: by what they do themselves, or on a device that wants them; and how many.
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/useInventoryObject.h"
#include "platform/ui/uiRect.h"

// Null when there is no player controller, so whoever receives the character must expect that.
ref<sceneObject> inventoryManager::character() const {
    return playerControllerManager ? ref<sceneObject>(&playerControllerManager->object()) : nullptr;
}

void inventoryManager::useCurrentObject() {
    if (isCurrentObjectNotNull()) use(currentInventoryObject, selectedAmount());
    else showObjectMessage(objectNotFoundMessage, usedObjectMessageTime);
}

void inventoryManager::useInventoryObjectByName(const std::string& objectName, int amountToUse) {
    // Others may ask for an item before start has run, so the inventory is filled first. If no
    // record has that name, nothing happens and no message is shown.
    ensureInitialized();
    if (const sharedItem item = firstRecordOf(objectName)) use(item, amountToUse);
}

// Goes straight to the item's own behaviour with one piece: neither isUsable nor a device in reach
// is asked, unlike in use.
void inventoryManager::useEquippedObjectAction(const std::string& objectName) {
    ensureInitialized();
    if (const sharedItem item = firstRecordOf(objectName)) useItemBehavior(item, 1);
}

bool inventoryManager::isAcceptedByDevice(const inventoryInfo& item) const {
    return currentUseInventoryObject && currentUseInventoryObject->acceptsFromMenu(item.inventorySceneObject, item.Name);
}

// Takes the item by value, so the record stays alive even when the steps below clear
// currentInventoryObject, from which it often comes.
void inventoryManager::use(sharedItem item, int amount) {
    if (!isUsable(*item) || isPickupBeingExamined(item)) return;
    // what lies in a device's zone is for the device
    if (item->useNewBehaviorOnUse && isOwnRecord(*item) && !isAcceptedByDevice(*item)) return useItemBehavior(item, amount);
    // Reached by items without a behaviour of their own, by those that are not in this inventory,
    // and by those the device accepts.
    offerToDevice(item, amount);
}

void inventoryManager::offerToDevice(sharedItem item, int amount) {
    if (!currentUseInventorySceneObject || !currentUseInventoryObject)
        return showObjectMessage(cantUseThisObjectHereMessage, usedObjectMessageTime);
    // The device has the last word by its own list of needed objects; a refusal names the item and
    // moves nothing.
    if (!currentUseInventoryObject->inventoryObjectNeededListContainsObject(item->inventorySceneObject, item->Name))
        return showObjectMessage(item->Name + " " + unableToUseObjectMessage, usedObjectMessageTime);
    giveToDevice(item, amount);
    // Read again only after the giving, since the device in use may have changed or gone by then.
    const ref<useInventoryObject> device = currentUseInventoryObject;
    if (!device) return;
    // A finished device is forgotten together with the selection, so the next offer ends with the
    // message that the object can't be used here, until a device is set again.
    if (device->objectUsed) currentInventoryObject = nullptr, currentUseInventoryObject = nullptr;
    else device->updateUseInventoryObjectState();
}

// A thing's own behaviour reports how much it has taken. Its events may use other things before that, or close the menu

void inventoryManager::useItemBehavior(const sharedItem& record, int amount) {
    const auto behavior = inventoryObjectOf(*record);
    if (!behavior) return;
    // While the behaviour runs, itemInUse tells setUseObjectWithNewBehaviorResult which record the
    // report is about. The previous value is put back afterwards, so that one use started inside
    // another doesn't lose the outer item.
    const sharedItem previous = std::exchange(itemInUse, record);
    // Never offers more than there is: asked for 5 with 3 held, the behaviour gets 3.
    behavior->useObjectOnNewBehavior(character(), std::min(amount, amountOf(*record)));
    itemInUse = previous;
}

void inventoryManager::setUseObjectWithNewBehaviorResult(int amountPicked) {
    // A report that comes when no behaviour is running falls back to the selected item.
    const sharedItem used = itemInUse ? itemInUse : currentInventoryObject;
    if (!used || !isOwnRecord(*used)) return;
    // Nothing taken counts as a failed use: the item's own message is shown and its amount stays.
    if (amountPicked < 1) {
        showObjectMessage(used->newBehaviorOnUnableToUseMessage, usedObjectMessageTime);
        eventOnClickInventoryChange();
    } else {
        // The number for the message only: 2 units of 6 read as 12, and an amountPerUnit of 0
        // counts as 1. What is removed below is still amountPicked, 2 in this case.
        const int amount = used->storeTotalAmountPerUnit ? 1 : amountPicked * std::max(used->amountPerUnit, 1);
        // Put together before the move, which may empty the record whose text it needs.
        const std::string message = replaceAll(used->newBehaviorOnUseMessage, "-AMOUNT-", toText(amount));
        if (used->useSoundOnUseObject) playSound(used->soundOnUseObject);
        // Moving pieces into a container that keeps nothing is how they are used up.
        infiniteContainer sink;
        moveItems(*this, sink, used, amountPicked);
        showObjectMessage(message, usedObjectMessageTime);
    }
    disableNumberOfObjectsToUseMenu();
}

// On a device. What lies in its zone is used from there

void inventoryManager::giveToDevice(const sharedItem& record, int amount) {
    const ref<useInventoryObject> device = currentUseInventoryObject;
    // An item lying in the zone gets a list of its own, so that the same moveItems call can take
    // from the ground or from the inventory.
    std::vector<sharedItem> groundItems{record};
    listContainer ground(groundItems);
    infiniteContainer sink;
    const bool isOwn = isOwnRecord(*record);
    itemContainer& from = isOwn ? static_cast<itemContainer&>(*this) : ground;
    const int needed = std::max(device->getInventoryObjectNeededAmound(record->inventorySceneObject), 1);
    // With 5 needed and 3 chosen from the inventory, 3 are given, or 5 if only the full amount is
    // allowed. From the ground, a pile of 8 gives 5.
    const int wantedAmount = useOnlyWhenNeededAmountToUseObject ? needed : std::min(isOwn ? amount : record->amount, needed);
    // a copy stands for all of that name
    const auto toMove = isOwn && from.amountOf(*record) < wantedAmount ? sharedItem(std::make_shared<inventoryInfo>(*record)) : record;
    // Checked before anything moves, so a shortage costs the player no pieces, only the selection.
    if (from.amountOf(*toMove) < wantedAmount) {
        showObjectMessage(nonNeededAmountAvaliable, usedObjectMessageTime);
        currentInventoryObject = nullptr;
        return;
    }
    // A copy of the values, because the move may empty the record while name, sound and scene
    // object are needed after it.
    const inventoryInfo usedItem(*record);
    // Makes checkCurrentUseInventoryObject return early during the transfer. The old value is
    // restored, not simply false, in case one giving runs inside another.
    const bool wasGiving = std::exchange(givingToDevice, true);  // the device may not choose yet
    const int usedAmount = moveItems(from, sink, toMove, wantedAmount);
    if (device) device->useObject(usedAmount, usedItem.Name, usedItem.inventorySceneObject, std::max(usedItem.amountPerUnit, 1));
    givingToDevice = wasGiving;
    if (usedItem.useSoundOnUseObject) playSound(usedItem.soundOnUseObject);
    if (device) showObjectMessage(device->getObjectUsedMessage(), usedObjectMessageTime);
    if (isOwn && inventoryOpened) setMenuOpen(false, useBlurUIPanel, true);
    if (device && device->setToNullCurrentInventoryObject()) currentInventoryObject = nullptr;
}

void inventoryManager::setCurrentUseInventorySceneObject(ref<sceneObject> obj) {
    // Both are set together, so null clears both. An object without the component leaves the
    // second one null, which offerToDevice treats as no device.
    currentUseInventorySceneObject = obj;
    currentUseInventoryObject = obj ? obj->get<useInventoryObject>() : nullptr;
}

/// What a device itself asks for is for the device, whatever else it is good for.
void inventoryManager::searchForObjectNeed(ref<sceneObject> obj) {
    // Has to come first, since offerToDevice reads the device from these fields.
    setCurrentUseInventorySceneObject(obj);
    if (isCurrentObjectNotNull()) offerToDevice(currentInventoryObject, selectedAmount());
    else showObjectMessage(objectNotFoundMessage, usedObjectMessageTime);
}

// The name is tried first, then the scene object among slots that hold something. If neither
// matches, the selection ends up null.
void inventoryManager::setCurrenObjectByTemplate(ref<sceneObject> objectToSearch, const std::string& inventoryObjectName) {
    currentInventoryObject = inventoryObjectName.empty() ? nullptr : firstRecordOf(inventoryObjectName);
    if (currentInventoryObject || !objectToSearch) return;
    for (const auto& s : inventoryList)
        if (s->amount > 0 && s->inventorySceneObject == objectToSearch) return void(currentInventoryObject = s);
}

void inventoryManager::checkCurrentUseInventoryObject() {
    // Keeps the device from choosing while a transfer is running or while the player has the menu
    // open.
    if (!currentUseInventoryObject || givingToDevice || inventoryOpened) return;
    currentUseInventoryObject->setCurrentPlayer(character());  // others may stand there, too
    currentUseInventoryObject->selectObjectOnInventory();
}

// How many: the first press asks, the second one acts

void inventoryManager::askAmountOrAct(ref<uiRect> menuPosition, bool isForUse) {
    const bool needsAmount = activeNumberOfObjectsToUseMenu && currentInventoryObject && currentInventoryObject->amount > 1;
    // The second press acts only at the same button. Pressing the other one asks again there, and
    // a single piece never asks.
    if (needsAmount && !(menuMode == menuModes::choosingAmount && amountMenuAnchor == menuPosition))
        return enableNumberOfObjectsToUseMenu(menuPosition);
    if (isForUse) useCurrentObject();
    else dropCurrentObject(true);
    disableNumberOfObjectsToUseMenu();
}

void inventoryManager::useCurrentObjectByButton(ref<uiRect> menuPosition) { askAmountOrAct(menuPosition, true); }

void inventoryManager::dropCurrentObject(ref<uiRect> menuPosition) { askAmountOrAct(menuPosition, false); }

void inventoryManager::enableNumberOfObjectsToUseMenu(ref<uiRect> menuPosition) {
    if (!activeNumberOfObjectsToUseMenu || !currentInventoryObject || !menuPosition) return;
    // The position tells the purpose. A button that is neither of the two, or an item that doesn't
    // allow the purpose, opens nothing.
    const bool isForUse = menuPosition == numberOfObjectsToUseMenuPosition && isUsable(*currentInventoryObject),
               isForDrop = menuPosition == numberOfObjectsToDropMenuPosition && currentInventoryObject->canBeDropped;
    if (!isForUse && !isForDrop) return;
    // askAmountOrAct compares this with the next press to recognise the second one.
    amountMenuAnchor = menuPosition;
    setMenuMode(menuModes::choosingAmount);
    ::setActiveIfPresent(numberOfObjectsToUseMenu, true);
    if (numberOfObjectsToUseMenuRectTransform) numberOfObjectsToUseMenuRectTransform->setPosition(menuPosition->position());
    resetNumberOfObjectsToUse();
}

void inventoryManager::disableNumberOfObjectsToUseMenu() {
    numberOfObjectsToUse = 1;
    stopToAddObjectToUse();
    stopToRemoveObjectToUse();
    ::setActiveIfPresent(numberOfObjectsToUseMenu, false);
    // Leaves another mode alone, as this is also called when no amount was being chosen.
    if (menuMode == menuModes::choosingAmount) setMenuMode(menuModes::browsing);
}

void inventoryManager::resetAndDisableNumberOfObjectsToUseMenu() {
    disableNumberOfObjectsToUseMenu();
    resetNumberOfObjectsToUse();
}

void inventoryManager::setAllAmountObjectToUse() {
    if (!currentInventoryObject) return;
    // At least 1, even for a record whose amount has dropped to 0.
    numberOfObjectsToUse = std::max(currentInventoryObject->amount, 1);
    setNumberOfObjectsToUseText(numberOfObjectsToUse);
}
