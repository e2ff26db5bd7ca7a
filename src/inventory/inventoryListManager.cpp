#include "inventory/inventoryListManager.h"
#include "blocks/named.h"
#include "devices/core/deviceStringAction.h"
#include "inventory/inventoryListElement.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpObject.h"

// Lookups

static shared<inventoryInfo> entryWithModel(const std::vector<shared<inventoryInfo>>& list, const ref<sceneObject>& model) {
    for (const auto& entry : list)
        if (entry->inventorySceneObject == model) return entry;
    return nullptr;
}

bool inventoryListManager::existInventoryInfoFromName(const std::string& objectName) const {
    return indexNamedIgnoringCase(inventoryList, objectName) >= 0;
}

shared<inventoryInfo> inventoryListManager::getInventoryInfoFromName(const std::string& objectName) const {
    return firstNamed(inventoryList, objectName);
}

shared<inventoryInfo> inventoryListManager::getInventoryInfoFromInventorySceneObject(ref<sceneObject> objectToFind) const {
    return entryWithModel(inventoryList, objectToFind);
}

shared<inventoryInfo> inventoryListManager::getInventoryInfoFromCategoryListByName(const std::string& inventoryObjectName) const {
    for (const auto& category : inventoryCategoryInfoList)
        if (const auto entry = firstNamed(category->inventoryList, inventoryObjectName)) return entry;
    return nullptr;
}

int inventoryListManager::getInventoryAmountPerUnitFromInventorySceneObject(ref<sceneObject> objectToFind) const {
    const auto entry = entryWithModel(inventoryList, objectToFind);
    return entry ? entry->amountPerUnit : -1;
}

int inventoryListManager::getInventoryCategoryIndexByName(const std::string& categoryName) const {
    return indexNamed(inventoryCategoryInfoList, categoryName);
}

int inventoryListManager::getInventoryInfoIndexByName(const std::string& inventoryObjectName) const {
    for (const auto& category : inventoryCategoryInfoList)
        if (const int index = indexNamed(category->inventoryList, inventoryObjectName); index >= 0) return index;
    return -1;
}

ref<sceneObject> inventoryListManager::getInventoryTemplate(ref<sceneObject> inventorySceneObject) const {
    const auto entry = entryWithModel(inventoryList, inventorySceneObject);
    return entry ? entry->inventoryObjectTemplate : nullptr;
}

ref<sceneObject> inventoryListManager::getInventoryTemplateByName(const std::string& objectName) const {
    const auto entry = getInventoryInfoFromName(objectName);
    return entry ? entry->inventoryObjectTemplate : nullptr;
}

ref<inventoryObject> inventoryListManager::getInventoryObjectComponentByInventorySceneObject(ref<sceneObject> inventorySceneObjectToSearch)
        const {
    const auto itemTemplate = getInventoryTemplate(inventorySceneObjectToSearch);
    return itemTemplate ? itemTemplate->getBelow<inventoryObject>(true) : nullptr;
}

int inventoryListManager::getInventoryObjectAmountPerUnitByName(const std::string& inventoryObjectName) const {
    const auto entry = getInventoryInfoFromName(inventoryObjectName);
    return entry ? entry->amountPerUnit : 0;
}

static shared<inventoryInfo> entryAt(const std::vector<shared<inventoryCategoryInfo>>& categories, int categoryIndex, int elementIndex) {
    if (categoryIndex < 0 || elementIndex < 0 || categoryIndex >= static_cast<int>(categories.size())) return nullptr;
    const auto& list = categories[categoryIndex]->inventoryList;
    return elementIndex < static_cast<int>(list.size()) ? list[elementIndex] : nullptr;
}

/// By name, else by its place in the catalogue: a scene may have given it a name of its own.
shared<inventoryInfo> inventoryListManager::entryOf(const inventoryListElement& reference) const {
    const auto atIndex = entryAt(inventoryCategoryInfoList, reference.categoryIndex, reference.elementIndex);
    if (reference.inventoryObjectName.empty() || (atIndex && atIndex->Name == reference.inventoryObjectName)) return atIndex;
    const auto byName = getInventoryInfoFromName(reference.inventoryObjectName);
    return byName ? byName : atIndex;
}

shared<inventoryInfo> inventoryListManager::entryOf(const inventoryInfo& info) const {
    const auto atIndex = entryAt(inventoryCategoryInfoList, info.categoryIndex, info.elementIndex);
    return atIndex && atIndex->inventorySceneObject == info.inventorySceneObject ? atIndex
                                                                                 : entryWithModel(inventoryList, info.inventorySceneObject);
}

// Into the world

ref<sceneObject> inventoryListManager::spawnInventoryObject(ref<sceneObject> currentInventoryObjectTemplate,
        ref<transform> positionToInstantiate, int amount, shared<inventoryInfo> newInventoryInfo) {
    if (!positionToInstantiate) return {};
    const ref<sceneObject> spawned =
            spawnInventoryObject(currentInventoryObjectTemplate, positionToInstantiate->position(), amount, newInventoryInfo);
    if (spawned) spawned->transform.setRotation(positionToInstantiate->rotation());
    return spawned;
}

ref<sceneObject> inventoryListManager::spawnInventoryObject(ref<sceneObject> currentInventoryObjectTemplate, vector3 position, int amount,
        shared<inventoryInfo> newInventoryInfo) {
    if (!currentInventoryObjectTemplate || !newInventoryInfo) return {};
    logInformation(currentInventoryObjectTemplate->name);
    const ref<sceneObject> spawned = world().copy(currentInventoryObjectTemplate, position);
    const auto item = spawned->getBelow<inventoryObject>(true);
    if (!item) return {};
    item->inventoryObjectInfo = std::make_shared<inventoryInfo>(*newInventoryInfo);
    const bool countsPieces = newInventoryInfo->storeTotalAmountPerUnit;
    if (countsPieces) item->inventoryObjectInfo->amountPerUnit = 1;
    if (const auto pickup = spawned->get<pickUpObject>()) {
        pickup->amountPerUnit = newInventoryInfo->amountPerUnit;
        if (pickup->amountPerUnit > 0 && !countsPieces) pickup->useAmountPerUnit = true;
        pickup->setPickUpAmount(amount);
    } else if (amount > 1)
        spawnInventoryObject(currentInventoryObjectTemplate, position, amount - 1, newInventoryInfo);  // blades don't stack
    spawned->name = newInventoryInfo->Name + " (inventory)";
    if (const auto label = spawned->getBelow<deviceStringAction>(true)) label->deviceName = newInventoryInfo->Name;
    return spawned;
}

// For tools, and for the order of the entries

void inventoryListManager::addNewInventoryObject(int categoryIndex, shared<inventoryInfo> newInventoryInfo) {
    const auto& category = inventoryCategoryInfoList.at(categoryIndex);
    newInventoryInfo->categoryName = category->Name;
    newInventoryInfo->categoryIndex = categoryIndex;
    category->inventoryList.push_back(newInventoryInfo);
    newInventoryInfo->elementIndex = static_cast<int>(category->inventoryList.size());
    inventoryList.push_back(newInventoryInfo);
}

void inventoryListManager::removeInventoryObject(int categoryIndex, int objectIndex) {
    auto& list = inventoryCategoryInfoList.at(categoryIndex)->inventoryList;
    if (objectIndex < 0 || objectIndex >= static_cast<int>(list.size())) return;
    list.erase(list.begin() + objectIndex);
    updateSingleInventoryList();
}

void inventoryListManager::updateSingleInventoryList() {
    inventoryList.clear();
    for (std::size_t c = 0; c < inventoryCategoryInfoList.size(); ++c) {
        const auto& list = inventoryCategoryInfoList[c]->inventoryList;
        for (std::size_t e = 0; e < list.size(); ++e) {
            list[e]->categoryIndex = static_cast<int>(c);
            list[e]->elementIndex = static_cast<int>(e);
            inventoryList.push_back(list[e]);
        }
    }
}

void inventoryListManager::updateCategory() {
    for (const auto& category : inventoryCategoryInfoList)
        for (const auto& entry : category->inventoryList) entry->categoryName = category->Name;
}

void inventoryListManager::updateInventoryList() {
    updateSingleInventoryList();
    for (const auto& entry : inventoryList) writeToTemplate(*entry);
}

void inventoryListManager::updateInventoryTemplate(int categoryIndex, int index) {
    if (const auto entry = entryAt(inventoryCategoryInfoList, categoryIndex, index)) writeToTemplate(*entry);
}

void inventoryListManager::writeToTemplate(const inventoryInfo& entry) {
    const auto item = entry.inventoryObjectTemplate ? entry.inventoryObjectTemplate->getBelow<inventoryObject>(true) : nullptr;
    if (!item) return logWarning("WARNING: the object " + entry.Name + " has no template with an Inventory Object", this);
    item->inventoryObjectInfo = std::make_shared<inventoryInfo>(entry);
    if (const auto pickup = entry.inventoryObjectTemplate->get<pickUpObject>()) pickup->assignPickupElementsOnEditor();
    if (const auto label = entry.inventoryObjectTemplate->getBelow<deviceStringAction>(true)) label->deviceName = entry.Name;
}

void inventoryListManager::addNewCategory() { inventoryCategoryInfoList.push_back(std::make_shared<inventoryCategoryInfo>()); }

void inventoryListManager::removeCategory(int categoryIndex) {
    if (categoryIndex < 0 || categoryIndex >= static_cast<int>(inventoryCategoryInfoList.size())) return;
    inventoryCategoryInfoList.erase(inventoryCategoryInfoList.begin() + categoryIndex);
    updateSingleInventoryList();
}

void inventoryListManager::removeAllCategories() {
    inventoryCategoryInfoList.clear();
    inventoryList.clear();
}

void inventoryListManager::addCopyOfInventoryObject(int categoryIndex, int index) {
    const auto entry = entryAt(inventoryCategoryInfoList, categoryIndex, index);
    if (!entry) return;
    const auto copy = std::make_shared<inventoryInfo>(*entry);
    copy->inventoryObjectTemplate = entry->inventoryObjectTemplate;
    auto& list = inventoryCategoryInfoList[categoryIndex]->inventoryList;
    list.insert(list.begin() + index + 1, copy);
    updateSingleInventoryList();
}

void inventoryListManager::addObjectInfoIntoInventoryList() {
    const auto item =
            newInventoryObjectToAddThroughEditor ? newInventoryObjectToAddThroughEditor->getBelow<inventoryObject>(true) : nullptr;
    if (!item || !item->inventoryObjectInfo || getInventoryInfoFromName(item->inventoryObjectInfo->Name)) return;
    const bool usesNewCategory = useNewCategoryToAddObject && !newCategoryToAddObject.empty();
    const int categoryIndex =
            getInventoryCategoryIndexByName(usesNewCategory ? newCategoryToAddObject : item->inventoryObjectInfo->categoryName);
    if (categoryIndex < 0) return;
    const auto entry = std::make_shared<inventoryInfo>(*item->inventoryObjectInfo);
    entry->inventoryObjectTemplate = newInventoryObjectToAddThroughEditor;
    addNewInventoryObject(categoryIndex, entry);
    updateSingleInventoryList();
}

void inventoryListManager::setInventoryCaptureIcon(shared<inventoryInfo> info, ref<texture> texture) {
    if (const auto entry = info ? getInventoryInfoFromName(info->Name) : nullptr) entry->icon = texture;
}

void inventoryListManager::loadInventoryListFromFile() {
    if (!mainInventoryListManagerData) return;
    inventoryCategoryInfoList = mainInventoryListManagerData->inventoryList;
    updateSingleInventoryList();
}
