// The slots: what they take and give, how stacks are kept, and their icons.
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "core/MVX_Utils.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "inventory/inventoryWeightManager.h"
#include "inventory/playerInventoryCategoriesListManager.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include <limits>

static constexpr int endless = std::numeric_limits<int>::max();

// What there is

bool inventoryManager::isInventoryFull() const {
    return !infiniteSlots && !infiniteAmountPerSlot
            && std::all_of(inventoryList.begin(), inventoryList.end(), [&](const auto& s) { return s->amount >= slotCapacity(*s); });
}

int inventoryManager::getRealAmountOfFreeSlots() const {
    return static_cast<int>(std::count_if(inventoryList.begin(), inventoryList.end(), [](const auto& s) { return s->amount == 0; }));
}

bool inventoryManager::isStackOf(const inventoryInfo& stack, const inventoryInfo& kind) const {
    return stack.amount > 0 && mainInventoryListManager
            && mainInventoryListManager->entryOf(stack) == mainInventoryListManager->entryOf(kind);
}

int inventoryManager::lastStackIndexOf(const inventoryInfo& kind) const {
    for (std::size_t i = inventoryList.size(); i-- > 0;)
        if (isStackOf(*inventoryList[i], kind)) return static_cast<int>(i);
    return -1;
}

int inventoryManager::freeSpaceInSlot(ref<sceneObject> inventoryObjectMesh) const {
    for (std::size_t i = inventoryList.size(); i-- > 0;)
        if (inventoryObjectMesh && inventoryList[i]->inventorySceneObject == inventoryObjectMesh)
            return amountPerSlot - inventoryList[i]->amount;
    return -1;
}

int inventoryManager::totalSpaceFor(const inventoryInfo& kind) const {
    const sharedItem entry = mainInventoryListManager ? mainInventoryListManager->entryOf(kind) : nullptr;
    if (!entry) return 0;
    if (infiniteAmountPerSlot && !entry->isFireWeapon())
        return infiniteSlots || lastStackIndexOf(kind) >= 0 || getRealAmountOfFreeSlots() > 0 ? endless : 0;
    if (infiniteSlots) return slotCapacity(*entry) > 0 ? endless : 0;
    long long space = static_cast<long long>(getRealAmountOfFreeSlots()) * slotCapacity(*entry);
    for (const auto& s : inventoryList)
        if (isStackOf(*s, kind)) space += spaceInStack(*s);
    return static_cast<int>(std::min<long long>(space, endless));
}

bool inventoryManager::checkIfObjectCanBeStored(ref<sceneObject> inventoryObjectMesh, int amountToStore) {
    inventoryInfo kind;
    kind.inventorySceneObject = inventoryObjectMesh;
    kind.amount = amountToStore;
    return canBeStored(kind);
}

bool inventoryManager::canBeStored(const inventoryInfo& item) {
    ensureInitialized();
    checkRemainigEmptyInventorySlots();
    return infiniteSlots || totalSpaceFor(item) >= item.amount;
}

bool inventoryManager::isInventoryEmpty() const {
    return std::none_of(inventoryList.begin(), inventoryList.end(), [](const auto& s) { return s->amount >= 1; });
}

bool inventoryManager::isAnyInventoryWeaponEquipped() const {
    return std::any_of(inventoryList.begin(), inventoryList.end(), [](const auto& s) { return s->isEquiped && s->isWeapon; });
}

bool inventoryManager::existInPlayerInventoryFromName(const std::string& objectName) const {
    return getInventoryObjectIndexByName(objectName) >= 0;
}

bool inventoryManager::inventoryContainsObject(ref<sceneObject> objectToCheck) const {
    return std::any_of(inventoryList.begin(), inventoryList.end(),
            [&](const auto& s) { return s->amount > 0 && s->inventorySceneObject == objectToCheck; });
}

int inventoryManager::getInventoryObjectIndexByName(const std::string& inventoryObjectName) const {
    return indexNamed(inventoryList, inventoryObjectName);
}

int inventoryManager::getInventoryObjectAmountByName(const std::string& inventoryObjectName) {
    ensureInitialized();
    int sum = 0;
    for (const auto& s : inventoryList)
        if (s->Name == inventoryObjectName) sum += s->amount;
    return sum > 0 ? sum : -1;
}

bool inventoryManager::checkIfInventoryObjectEquipped(const std::string& inventoryObjectName) const {
    return std::any_of(inventoryList.begin(), inventoryList.end(),
            [&](const auto& s) { return s->isEquiped && s->Name == inventoryObjectName; });
}

inventoryManager::sharedItem inventoryManager::firstRecordOf(const std::string& name) const {
    for (const auto& s : inventoryList)
        if (s->amount > 0 && s->Name == name) return s;
    return nullptr;
}

bool inventoryManager::isOwnRecord(const inventoryInfo& record) const {
    return std::any_of(inventoryList.begin(), inventoryList.end(), [&](const auto& s) { return s.get() == &record; });
}

bool inventoryManager::existInventoryInfoFromName(const std::string& objectName) {
    checkMainInventoryManager();
    return mainInventoryListManager && mainInventoryListManager->existInventoryInfoFromName(objectName);
}

shared<inventoryInfo> inventoryManager::getInventoryInfoByName(const std::string& objectName) {
    return mainInventoryListManager ? mainInventoryListManager->getInventoryInfoFromName(objectName) : nullptr;
}

int inventoryManager::getInventoryObjectAmountPerUnitByName(const std::string& inventoryObjectName) {
    return mainInventoryListManager ? mainInventoryListManager->getInventoryObjectAmountPerUnitByName(inventoryObjectName) : 0;
}

ref<sceneObject> inventoryManager::getInventoryTemplate(ref<sceneObject> inventorySceneObject) {
    return mainInventoryListManager ? mainInventoryListManager->getInventoryTemplate(inventorySceneObject) : nullptr;
}

ref<inventoryObject> inventoryManager::getInventoryObjectComponentByInventorySceneObject(ref<sceneObject> inventorySceneObjectToSearch) {
    return mainInventoryListManager
            ? mainInventoryListManager->getInventoryObjectComponentByInventorySceneObject(inventorySceneObjectToSearch)
            : nullptr;
}

// As an item container

int inventoryManager::amountOf(const inventoryInfo& item) {
    if (isOwnRecord(item)) return item.infiniteAmount && item.amount > 0 ? endless : item.amount;
    long long sum = 0;
    for (const auto& s : inventoryList)
        if (s->amount > 0 && s->Name == item.Name) sum += s->infiniteAmount ? endless : s->amount;
    return static_cast<int>(std::min<long long>(sum, endless));
}

int inventoryManager::acceptedAmount(const inventoryInfo& item, int amount) {
    checkRemainigEmptyInventorySlots();
    int accepted = amount;
    if (checkWeightLimitToPickObjects && mainInventoryWeightManager) {
        const auto offered = std::make_shared<inventoryInfo>(item);
        offered->amount = amount;
        accepted = std::min(amount, mainInventoryWeightManager->checkIfCanCarryObjectWeight(offered));
        tooHeavyReason = accepted < 1                                                    ? weightLimitReachedMessage
                : mainInventoryWeightManager->checkIfCanCarrySingleObjectWeight(offered) ? ""
                                                                                         : objectTooMuchHeavyToCarryMessage;
        if (!tooHeavyReason.empty()) accepted = 0;
    }
    accepted = std::min(accepted, totalSpaceFor(item));
    return accepted - accepted % item.piecesPerBox();  // no box is begun
}

/// From the slot that is meant, or from the first ones of that name.
void inventoryManager::remove(const shared<inventoryInfo>& item, int amount) {
    hasRemovedItems = true;
    const bool isOwn = isOwnRecord(*item);
    const std::string name = item->Name;
    for (const auto& s : std::vector(inventoryList)) {
        if (amount < 1) break;
        if (s->amount < 1 || (isOwn ? s != item : s->Name != name)) continue;
        if (s->infiniteAmount) {  // one is always left
            s->amount = std::max(s->amount - amount, 1);
            amount = 0;
            break;
        }
        const int removed = std::min(amount, s->amount);
        amount -= removed;
        s->amount -= removed;
        if (s->amount < 1) clearRecord(s);
    }
    expects(amount < 1, "only what lies there is taken out: else things multiply");
}

/// The state of an equipped weapon comes from the weapon itself.
inventoryInfo inventoryManager::copyWithContents(const inventoryInfo& item) {
    inventoryInfo copy(item);
    const sharedItem first = isOwnRecord(item) ? nullptr : firstRecordOf(item.Name);
    const inventoryInfo& source = first ? *first : item;
    copy.copyWeaponState(source);
    if (source.isEquiped && source.mainWeaponObjectInfo) source.mainWeaponObjectInfo->writeWeaponState(copy);
    return copy;
}

static void addToStack(inventoryInfo& stack, const inventoryInfo& item, int amount) {
    stack.amount += amount;
    stack.amountPerUnit = stack.storeTotalAmountPerUnit ? 0 : item.amountPerUnit;
}

/// Onto the last stack of its kind, into empty slots, then onto earlier stacks, since things are taken from the first.
void inventoryManager::add(const inventoryInfo& item, int amount) {
    hasAddedItems = true;
    if (currentPickUpObjectInfo) {
        inventoryAmountNotTaken -= amount;
        lastInventoryObjectPickedName = item.Name;
    }
    const auto kind = std::make_shared<inventoryInfo>(item);
    if (infiniteAmountPerSlot && !kind->isFireWeapon()) return addAmountToInventorySlot(kind, -1, amount);
    const auto fill = [&](const sharedItem& stack) {
        const int added = std::min(amount, spaceInStack(*stack));
        if (added > 0) addToStack(*stack, item, added);
        amount -= added;
    };
    if (const int last = lastStackIndexOf(item); last >= 0) fill(inventoryList[last]);
    while (amount > 0 && getNumberOfFreeSlots() > 0) {
        const int added = std::min(amount, slotCapacity(item));
        addObjectToInventory(kind, added, -1);
        amount -= added;
    }
    for (std::size_t i = inventoryList.size(); i-- > 0 && amount > 0;)
        if (isStackOf(*inventoryList[i], item)) fill(inventoryList[i]);
}

/// What hangs on the contents follows in this order; others hear of it last.
void inventoryManager::contentsChanged() {
    const bool hasNewItems = std::exchange(hasAddedItems, false);
    checkInventoryAmountPerSpace();
    checkRemainigEmptyInventorySlots();
    if (std::exchange(hasRemovedItems, false) || infiniteSlots) checkEmptySlots();
    else updateFullInventorySlots();
    if (mainInventoryWeightManager) mainInventoryWeightManager->updateTotalWeight();
    checkIfWeaponUseAmmoFromInventory();
    updateAllWeaponSlotAmmo();
    if (hasNewItems && currentPickUpObjectInfo) equipPickedWeapon();
    checkCurrentUseInventoryObject();
    eventOnClickInventoryChange();
    eventOnInventoryListChange();
}

// Taking from others

int inventoryManager::tryToPickUpObject(shared<inventoryInfo> inventoryObjectToPickup) {
    if (!inventoryObjectToPickup) return 0;
    const auto offered = std::make_shared<inventoryInfo>(*inventoryObjectToPickup);
    if (offered->storeTotalAmountPerUnit) offered->amountPerUnit = 0;  // its boxes are open: it counts in pieces
    infiniteContainer source;
    return takeFrom(source, offered, offered->amount);
}

int inventoryManager::takeFrom(itemContainer& from, shared<inventoryInfo> item, int amount) {
    ensureInitialized();
    lastInventoryObjectPickedName.clear();
    tooHeavyReason.clear();
    inventoryAmountNotTaken = amount;
    // who hears of a take may give more
    const sharedItem previous = std::exchange(currentPickUpObjectInfo, std::make_shared<inventoryInfo>(*item));
    const int taken = moveItems(from, *this, item, amount);
    currentPickUpObjectInfo = previous;
    if (taken < 1 && !tooHeavyReason.empty()) {
        tooHeavyMessageFrame = gameTime().frame;
        showObjectMessage(tooHeavyReason, usedObjectMessageTime);
    }
    if (menuMode == menuModes::examining) examineCurrentObject(false);
    return taken;
}

/// Unless something of its kind is in hand already.
void inventoryManager::equipPickedWeapon() {
    const sharedItem picked = currentPickUpObjectInfo;
    if (!equipWeaponsWhenPicked || !picked->isWeapon || !picked->canBeEquiped) return;
    const bool onlyIntoEmptyHands = equipPickedWeaponOnlyItNotPreviousWeaponEquipped;
    if (picked->isMeleeWeapon) {
        if (!onlyIntoEmptyHands || !(mainMeleeWeaponsGrabbedManager && mainMeleeWeaponsGrabbedManager->characterIsCarryingWeapon()))
            equip(picked);
    } else if (weaponsManager && weaponsManager->drawWeaponWhenPicked && !(onlyIntoEmptyHands && weaponsManager->isUsingWeapons())) {
        weaponsManager->setEquippingPickedWeaponActiveState(true);
        equip(picked);
        weaponsManager->setEquippingPickedWeaponActiveState(false);
    }
}

/// An event gives it and never hears how much was taken: the rest lies before him.
void inventoryManager::tryToPickUpObjectByName(const std::string& objectName) {
    const int amount = std::exchange(customAmountToUse, 1), taken = tryToPickUpObjectByName(objectName, amount);
    infiniteContainer source;
    if (taken >= 0) moveToGround(source, getInventoryInfoByName(objectName), amount - taken);
}

int inventoryManager::tryToPickUpObjectByName(const std::string& objectName, int objectAmount) {
    checkMainInventoryManager();
    const auto entry = getInventoryInfoByName(objectName);
    if (!entry) return -1;
    entry->amount = objectAmount;
    return tryToPickUpObject(entry);
}

void inventoryManager::addObjectAmountToInventoryByName(const std::string& objectName, int amountToMove) {
    checkMainInventoryManager();
    const auto entry = getInventoryInfoByName(objectName);
    if (!entry) return;
    const auto offered = std::make_shared<inventoryInfo>(*entry);
    offered->amount = amountToMove;
    tryToPickUpObject(offered);
}

// Giving to others

void inventoryManager::removeObjectAmountFromInventory(int objectToMoveIndex, int amountToMove) {
    if (objectToMoveIndex >= 0 && objectToMoveIndex < static_cast<int>(inventoryList.size()))
        removeAllOrNothing(inventoryList[objectToMoveIndex], amountToMove);
}

void inventoryManager::removeObjectAmountFromInventoryByName(const std::string& objectName, int amountToMove) {
    ensureInitialized();
    // no slot itself: all of that name
    if (const sharedItem first = firstRecordOf(objectName)) removeAllOrNothing(std::make_shared<inventoryInfo>(*first), amountToMove);
}

void inventoryManager::removeAllOrNothing(sharedItem item, int amount) {
    infiniteContainer sink;
    if (amountOf(*item) >= amount) moveItems(*this, sink, item, amount);
    else showObjectMessage(nonNeededAmountAvaliable, usedObjectMessageTime);
}

void inventoryManager::setNewInventoryList(std::vector<shared<inventoryInfo>> newInventoryList) {
    for (std::size_t i = 0; i < inventoryList.size() && i < newInventoryList.size(); ++i) {
        clearQuickSlotOf(inventoryList[i]);
        inventoryList[i] = std::make_shared<inventoryInfo>(*newInventoryList[i]);
    }
    currentInventoryObject = nullptr;
    hasRemovedItems = true;
    contentsChanged();
}

void inventoryManager::addInventoryExtraSpace(int amount) {
    if (infiniteSlots) return;
    ensureInitialized();
    inventorySlotAmount += amount;
    checkRemainigEmptyInventorySlots();
    updateFullInventorySlots();
}

// Into slots

void inventoryManager::addObjectToInventory(shared<inventoryInfo> objectToAdd, int amountToTake, int index) {
    const auto entry = mainInventoryListManager ? mainInventoryListManager->entryOf(*objectToAdd) : nullptr;
    if (!entry) return;
    if (infiniteSlots) addNewInventorySlot();
    const auto empty = std::find_if(inventoryList.begin(), inventoryList.end(), [](const auto& s) { return s->amount == 0; });
    if (index < 0 ? empty == inventoryList.end() : index >= static_cast<int>(inventoryList.size())) return;
    const sharedItem target = index < 0 ? *empty : inventoryList[index];
    target->copyInventoryObject(target, entry);
    target->isEquiped = false;
    target->amount = amountToTake;
    target->amountPerUnit = entry->storeTotalAmountPerUnit ? 0 : objectToAdd->amountPerUnit;
    target->copyWeaponState(*objectToAdd);
    linkToWeapon(*target);
    if (target->menuIconElement) target->menuIconElement->show(*target, showInventoryObjectsName, showObjectAmountIfEqualOne);
}

void inventoryManager::addAmountToInventorySlot(shared<inventoryInfo> objectInfo, int currentSlotAmount, int extraAmount) {
    for (const auto& s : inventoryList) {
        if (!isStackOf(*s, *objectInfo) || (!infiniteAmountPerSlot && s->amount != currentSlotAmount)) continue;
        addToStack(*s, *objectInfo, extraAmount);
        return updateAmount(s, s->amount);
    }
    addObjectToInventory(objectInfo, extraAmount, -1);
}

void inventoryManager::linkToWeapon(inventoryInfo& record) {
    record.mainWeaponObjectInfo = nullptr;
    if (record.amount < 1 || !record.isWeapon) return;
    if (record.isMeleeWeapon)
        record.mainWeaponObjectInfo = MVX_Utils::getMeleeWeaponObjectInfo(record.Name, mainMeleeWeaponsGrabbedManager);
    else if (weaponsManager) record.mainWeaponObjectInfo = weaponsManager->getIKWeaponSystem(record.Name);
}

// Stacks that are too high, slots that are missing or empty

void inventoryManager::checkInventoryAmountPerSpace() {
    if (infiniteAmountPerSlot || amountPerSlot < 1) return;
    loop = 0;
    for (int i = 0; i < static_cast<int>(inventoryList.size()); ++i) {
        const sharedItem stack = inventoryList[i];
        const int excess = stack->amount - slotCapacity(*stack);
        if (excess <= 0) continue;
        if (++loop > 100) return;
        stack->amount = slotCapacity(*stack);
        i = reOrderInventoryList(stack, excess, i);
    }
}

/// Moves the excess behind it or into an empty slot; else it stays.
int inventoryManager::reOrderInventoryList(shared<inventoryInfo> objectInfo, int amount, int index) {
    if (infiniteSlots || static_cast<int>(inventoryList.size()) < inventorySlotAmount) {
        duplicateObject = std::make_shared<inventoryInfo>(*objectInfo);
        duplicateObject->amount = amount;
        duplicateObject->isEquiped = false;
        inventoryList.insert(inventoryList.begin() + index + 1, duplicateObject);
        return index + 1;
    }
    if (getRealAmountOfFreeSlots() > 0) addObjectToInventory(objectInfo, amount, -1);
    else objectInfo->amount += amount;
    return index;
}

void inventoryManager::checkRemainigEmptyInventorySlots() {
    if (infiniteSlots) return;
    for (loop = 0; static_cast<int>(inventoryList.size()) < inventorySlotAmount && ++loop <= 100;) addNewInventorySlot();
}

void inventoryManager::addNewInventorySlot() {
    inventoryList.push_back(std::make_shared<inventoryInfo>());
    inventoryList.back()->resetInventoryInfo();
}

void inventoryManager::checkEmptySlots() {
    std::stable_partition(inventoryList.begin(), inventoryList.end(), [](const auto& s) { return s->amount != 0; });
    updateFullInventorySlots();
}

/// Nothing of it is equipped or on the quick bar any more: the record will hold something else.
void inventoryManager::clearRecord(const sharedItem& record) {
    if (record->isEquiped) unequip(record);
    clearQuickSlotOf(record);
    removeButton(record);
}

void inventoryManager::removeButton(shared<inventoryInfo> currentObj) {
    if (const auto& icon = currentObj->menuIconElement) {
        ::setActiveIfPresent(icon->activeSlotContent, false);
        ::setActiveIfPresent(icon->amountPerUnitPanel, false);
        ::setActiveIfPresent(icon->emptySlotContent, true);
        ::setActiveIfPresent(icon->equipedIcon, false);
    }
    currentObj->resetInventoryInfo();
    if (currentObj == currentInventoryObject) chooseNothing();
}

void inventoryManager::chooseNothing() {
    if (combiningObjects) setMenuMode(menuModes::browsing);
    disableCurrentObjectInfo();
    setMenuIconElementPressedState(false);
    clearPreview();
    currentInventoryObject = nullptr;
    eventOnInventorySlotUnSelected();
}

// Icons: the first belongs to the first slot, and so on; spare ones wait hidden behind them

void inventoryManager::updateFullInventorySlots() {
    if (infiniteSlots) std::erase_if(inventoryList, [](const auto& s) { return s->amount == 0; });
    for (std::size_t i = menuIconElementList.size(); i < inventoryList.size() && objectIcon; ++i)
        createInventoryIcon(inventoryList[i], static_cast<int>(i));
    for (std::size_t i = 0; i < inventoryList.size(); ++i) {
        inventoryInfo& record = *inventoryList[i];
        linkToWeapon(record);
        if (i >= menuIconElementList.size()) continue;
        const ref<inventoryMenuIconElement>& icon = menuIconElementList[i];
        record.menuIconElement = icon;
        record.button = icon->button;
        icon->show(record, showInventoryObjectsName, showObjectAmountIfEqualOne);
        ::setActiveIfPresent(icon->pressedIcon, inventoryList[i] == currentInventoryObject && inventoryOpened);
        ::setActiveIfPresent(icon->combineIcon, inventoryList[i] == currentInventoryObject && combiningObjects);
        icon->object().setActive(true);
    }
    for (std::size_t i = inventoryList.size(); i < menuIconElementList.size(); ++i) menuIconElementList[i]->object().setActive(false);
    if (mainPlayerInventoryCategoriesListManager) mainPlayerInventoryCategoriesListManager->applyFilter();
    checkInventoryOptionsOnSlot(inventoryOptionsOnSlotPanelActive);  // the chosen thing may have another icon now
}

void inventoryManager::createInventoryIcons() {
    for (const auto& icon : menuIconElementList)
        if (icon) world().destroy(&icon->object());
    menuIconElementList.clear();
    updateFullInventorySlots();
}

void inventoryManager::createInventoryIcon(shared<inventoryInfo> currentInventoryInfo, int index) {
    const auto newObject = copyTemplate(objectIcon, inventoryListContent ? inventoryListContent : objectIcon->parent());
    const auto icon = newObject ? newObject->get<inventoryMenuIconElement>() : nullptr;
    if (!icon) return;
    newObject->name = "Inventory Object-" + toText(index + 1);
    currentInventoryInfo->menuIconElement = icon;
    currentInventoryInfo->button = icon->button;
    icon->show(*currentInventoryInfo, showInventoryObjectsName, showObjectAmountIfEqualOne);
    ::setActiveIfPresent(icon->pressedIcon, false);
    ::setActiveIfPresent(icon->combineIcon, false);
    menuIconElementList.push_back(icon);
}

void inventoryManager::updateAmount(shared<inventoryInfo> inventoryInfoToUpdate, int amount) {
    if (inventoryInfoToUpdate->menuIconElement)
        inventoryInfoToUpdate->menuIconElement->showAmount(*inventoryInfoToUpdate, amount, showObjectAmountIfEqualOne);
}

void inventoryManager::updateAmountsInventoryPanel() {
    for (const auto& s : inventoryList) updateAmount(s, s->amount);
}
