// How the inventory is filled, once: by its own start or by whoever needs it before. And tools for scenes.
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "inventory/inventoryWeightManager.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "ui/menuPause.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// The catalogue

void inventoryManager::checkMainInventoryManager() {
    // Once a catalogue is known, repeated calls end here, so ensureInitialized and the tools can
    // call this without checking first.
    if (mainInventoryManagerFound) return;
    if (!mainInventoryListManager) instantiateMainInventoryManagerTemplate();
    getMainInventoryManager();
    if (!mainInventoryManagerFound) logWarning("WARNING: No Main Inventory Manager found in the scene. Make sure to place one in it", this);
}

// Tries its sources in turn: the catalogue already referenced, the one findOrCreateCatalogue
// returns, and last a copy of the template. Without a template the pointer stays null, and
// checkMainInventoryManager then warns.
void inventoryManager::instantiateMainInventoryManagerTemplate() {
    if (mainInventoryListManager) return logInformation("Main Inventory Manager is already on the scene");
    mainInventoryListManager = findOrCreateCatalogue();
    if (mainInventoryListManager || !mainInventoryManagerTemplate) return;
    const ref<sceneObject> newObject = world().copy(mainInventoryManagerTemplate, vector3());
    newObject->name = mainInventoryManagerTemplate->name;
    mainInventoryListManager = newObject->getBelow<inventoryListManager>();
}

// The flag is derived from the pointer here, so it turns true only once a catalogue was really
// found. start reads it to tell whether the values were set up before.
void inventoryManager::getMainInventoryManager() {
    if (!mainInventoryListManager) mainInventoryListManager = world().first<inventoryListManager>();
    mainInventoryManagerFound = bool(mainInventoryListManager);
}

// The start

void inventoryManager::initializeInventoryValues() {
    checkMainInventoryManager();
    // This only marks the filling as under way. The records come with ensureInitialized, which
    // clears the mark again near its end.
    if (inventoryEnabled) initializingInventory = true;
    else checkEventOnSystemDisabled();
}

void inventoryManager::start() {
    if (usedByAI) return;
    if (!mainInventoryManagerFound) initializeInventoryValues();  // unless a saved game has
    if (inventoryEnabled) ensureInitialized();
}

void inventoryManager::ensureInitialized() {
    const bool isWanted = inventoryEnabled || mainInventoryManagerFound;                 // it may be switched on later
    // None of these refusals sets wasInitialized, so a character who is inactive now can still be
    // filled by a later call.
    if (wasInitialized || usedByAI || !isWanted || !object().isActiveInScene()) return;  // who is inactive has no weapons yet
    // Set before the work, not after it: a step below that leads back here, for instance through
    // useInventoryObjectByName, returns instead of filling the list twice.
    wasInitialized = true;
    checkMainInventoryManager();
    initializingInventory = true;
    ::setActiveIfPresent(objectIcon, false);
    setInventoryFromInventoryListManager();
    setInventory(true);
    ::setActiveIfPresent(inventoryPanel, false);
    ::setActiveIfPresent(examineObjectPanel, false);
    disableCurrentObjectInfo();
    preparePreview();
    if (weaponsManager) weaponsManager->initializePlayerWeaponsValues();
    if (mainInventoryQuickAccessSlotsSystem) mainInventoryQuickAccessSlotsSystem->initializeQuickAccessSlots();
    if (weaponsManager && weaponsManager->storePickedWeaponsOnInventory != storePickedWeaponsOnInventory)
        logWarning("WARNING: the inventory and the weapons manager of " + object().name
                        + " disagree on whether weapons are stored on the inventory",
                this);
    // Walks a copy of the list, because equipping may change inventoryList; the shared pointers
    // keep the records alive meanwhile.
    for (const auto& s : std::vector(inventoryList)) {
        if (s->isWeapon && !storePickedWeaponsOnInventory) continue;  // it is at hand again in the next scene
        // The mark is cleared first, so equip meets the item as not yet equipped. A marked record
        // with amount 0 loses its mark and is not equipped.
        if (std::exchange(s->isEquiped, false) && s->amount > 0) equip(s);
    }
    // Comes after the equipping, since setUpWeapons asks equippedRecord whether a magazine may
    // still be filled from the record.
    setUpWeapons();
    checkIfWeaponUseAmmoFromInventory();
    updateFullInventorySlots();
    if (mainInventoryWeightManager) mainInventoryWeightManager->updateTotalWeight();
    initializingInventory = false;
    if (mainInventoryQuickAccessSlotsSystem) mainInventoryQuickAccessSlotsSystem->restorePlaces();
    updateAllWeaponSlotAmmo();  // the quick access slots were filled before all was equipped
    setInventoryOptionsOnSlotPanelActiveState(false);
    checkEventOnInventoryInitialized();
}

/// Firearms are made when somebody first needs them. A slot for one that this character can't have is empty. Who uses none at all
/// may only be passing through the scene, and keeps his.
void inventoryManager::setUpWeapons() {
    bool hasEmptiedSlot = false;
    for (const auto& s : std::vector(inventoryList)) {
        if (s->amount < 1 || !s->isWeapon) continue;
        // The firearm has to be made before getWeaponSystemByName looks for it below, or its slot
        // could be taken for one this character can't have.
        if (s->isFireWeapon() && weaponsManager) weaponsManager->instantiateWeaponInRunTime(s->Name);
        linkToWeapon(*s);
        const auto firearm = s->isFireWeapon() && weaponsManager ? weaponsManager->getWeaponSystemByName(s->Name) : nullptr;
        // A record that holds 7 rounds puts 7 in the magazine, unless a record of that name is
        // equipped: then the weapon keeps its own count.
        if (firearm && s->hasWeaponState() && !equippedRecord(s->Name)) firearm->setInitialProjectilesInMagazine(s->projectilesInMagazine);
        // Melee weapons and firearms that were found leave here. Only a firearm unknown to a
        // manager that does have weapons goes on to be emptied.
        if (!s->isFireWeapon() || firearm || !weaponsManager || weaponsManager->weaponsList.empty()) continue;
        s->resetInventoryInfo();
        hasEmptiedSlot = true;
    }
    if (hasEmptiedSlot) checkEmptySlots();
}

// The icons come last, because the two checks before them may change which slots there are.
void inventoryManager::setInventory(bool creatingInventoryIcons) {
    checkInventoryAmountPerSpace();
    checkRemainigEmptyInventorySlots();
    if (creatingInventoryIcons) createInventoryIcons();
}

void inventoryManager::setInventoryFromInventoryListManager() {
    for (const auto& entry : inventoryListManagerList) {
        // Without a catalogue each entry is passed over, and inventoryList stays as it was.
        if (!entry->addInventoryObject || !mainInventoryListManager) continue;
        const auto item = itemFrom(*mainInventoryListManager, *entry);
        if (!item) {
            logWarning(
                    "WARNING: The inventory system is trying to load an inventory object with an index higher than the count of the inventory list"
                    " for the object called "
                            + entry->Name + ". Make sure to configure the initial inventory properly",
                    this);
            continue;
        }
        if (item->amount < 1) continue;
        // A name on the entry wins over the catalogue's; an empty one leaves the catalogue's in
        // place.
        if (!entry->Name.empty()) item->Name = entry->Name;
        // Only a mark, which the loop in ensureInitialized later turns into real equipping.
        item->isEquiped = entry->isEquipped && item->canBeEquiped;
        inventoryList.push_back(item);
    }
    // Waits until the loop is over, as erasing inside it would invalidate the iteration. Entries
    // skipped for a bad index or an amount of 0 stay in the list.
    std::erase_if(inventoryListManagerList, [](const auto& entry) { return !entry->addInventoryObject; });
}

// For tools

void inventoryManager::addNewInventoryObjectToInventoryListManagerList() {
    const auto entry = std::make_shared<inventoryListElement>();
    entry->Name = "New Object";
    entry->amount = 1;
    inventoryListManagerList.push_back(entry);
}

void inventoryManager::getInventoryListManagerList() {
    checkMainInventoryManager();
    if (mainInventoryListManager) collectItemNames(*mainInventoryListManager, inventoryManagerListString, inventoryManagerStringInfoList);
}

// Replaces names typed by hand, too, and the new ones then win over the catalogue's when the
// inventory is filled.
void inventoryManager::setInventoryObjectListNames() {
    for (const auto& entry : inventoryListManagerList) entry->Name = entry->inventoryObjectName;
}

void inventoryManager::saveCurrentInventoryListToFileFromEditor() {
    if (!pauseManager) return;
    pauseManager->saveGameInfoFromEditor("Player Inventory");
    logInformation("Inventory list saved");
}

void inventoryManager::setAddAllObjectEnabledState(bool state) {
    for (const auto& entry : inventoryListManagerList) entry->addInventoryObject = state;
}

void inventoryManager::removeAllWeaponsFromInitialInventoryList() {
    // Runs backwards so that erasing moves only entries already visited: with four entries,
    // erasing index 2 shifts the last one to 2, and the next turn looks at 1. An empty list never
    // enters the loop.
    for (std::size_t i = inventoryListManagerList.size(); i-- > 0;) {
        // A copy, because the entry may be erased before the last message uses the name.
        const std::string name = inventoryListManagerList[i]->Name;
        const auto item = getInventoryInfoByName(name);
        if (!item) continue;
        logInformation("remove " + name + " " + toText(item->isWeapon));
        if (!item->isWeapon) continue;
        inventoryListManagerList.erase(inventoryListManagerList.begin() + static_cast<std::ptrdiff_t>(i));
        logInformation(name + " weapon removed");
    }
}

// An index outside the list makes at() throw std::out_of_range, here and in the two functions
// below.
void inventoryManager::setAddObjectEnabledState(int objectIndex) {
    inventoryListManagerList.at(objectIndex)->addInventoryObject = !inventoryListManagerList.at(objectIndex)->addInventoryObject;
}

void inventoryManager::setEquippedObjectState(int objectIndex, bool state) { inventoryListManagerList.at(objectIndex)->isEquipped = state; }

void inventoryManager::setEquippedObjectState(int objectIndex) {
    setEquippedObjectState(objectIndex, !inventoryListManagerList.at(objectIndex)->isEquipped);
}
