#pragma once
#include "inventory/inventoryInfo.h"
#include "platform/scene/asset.h"

class camera;
class inventoryBankManager;
class inventoryObject;
struct inventoryListElement;

struct inventoryCategoryInfo {
    std::string Name = "New Category";
    ref<texture> cateogryTexture;
    ref<sceneObject> emptyInventoryTemplate;
    std::vector<shared<inventoryInfo>> inventoryList;
};

/// A catalogue as a file, for tools.
class inventoryListManagerData : public asset {
public:
    std::vector<shared<inventoryCategoryInfo>> inventoryList;
};

/// The catalogue: all kinds of things that the game knows, in categories. Whoever has things took them from here.
class inventoryListManager : public component {
public:
    std::vector<shared<inventoryInfo>> inventoryList;  ///< Made from `inventoryCategoryInfoList`.
    std::vector<shared<inventoryCategoryInfo>> inventoryCategoryInfoList;
    ref<sceneObject> emptyInventoryTemplate;
    std::string relativePathCaptures;
    ref<camera> inventoryCamera;
    ref<transform> lookObjectsPosition;
    ref<sceneObject> inventoryCameraParentSceneObject;
    std::string relativeInventoryPath;
    ref<inventoryBankManager> mainInventoryBankManager;
    std::string inventoryListMessage, inventoryListUpdateMessage;
    ref<inventoryListManagerData> mainInventoryListManagerData;
    bool inventoryCaptureToolOpen = false, removeInventoryTemplateWhenDeletingInventoryObject = false;
    ref<sceneObject> newInventoryObjectToAddThroughEditor;
    bool useNewCategoryToAddObject = false;
    std::string newCategoryToAddObject;

    // Lookups answer the catalogue's own records: copy what you want to change.
    bool existInventoryInfoFromName(const std::string& objectName) const;  ///< Ignores case; the others are exact.
    shared<inventoryInfo> getInventoryInfoFromName(const std::string& objectName) const;
    shared<inventoryInfo> getInventoryInfoFromInventorySceneObject(ref<sceneObject> objectToFind) const;
    shared<inventoryInfo> getInventoryInfoFromCategoryListByName(const std::string& inventoryObjectName) const;
    int getInventoryAmountPerUnitFromInventorySceneObject(ref<sceneObject> objectToFind) const;  ///< -1: not in the catalogue.
    int getInventoryCategoryIndexByName(const std::string& categoryName) const;
    int getInventoryInfoIndexByName(const std::string& inventoryObjectName) const;  ///< In its category.
    ref<sceneObject> getInventoryTemplate(ref<sceneObject> inventorySceneObject) const;
    ref<sceneObject> getInventoryTemplateByName(const std::string& objectName) const;
    ref<inventoryObject> getInventoryObjectComponentByInventorySceneObject(ref<sceneObject> inventorySceneObjectToSearch)
            const;                                                                            ///< On the template itself.
    int getInventoryObjectAmountPerUnitByName(const std::string& inventoryObjectName) const;  ///< 0: not in the catalogue.

    ref<inventoryBankManager> getMainInventoryBankManager() const { return mainInventoryBankManager; }

    /// The entry that a reference means; none when there is no such place. Saved ones of an older catalogue go by their name.
    shared<inventoryInfo> entryOf(const inventoryListElement& reference) const;
    /// The entry that something was taken from: that says which kind it is, since two may look alike.
    shared<inventoryInfo> entryOf(const inventoryInfo& info) const;

    /// Lays things into the world, to be picked up.
    static ref<sceneObject> spawnInventoryObject(ref<sceneObject> currentInventoryObjectTemplate, ref<transform> positionToInstantiate,
            int amount, shared<inventoryInfo> newInventoryInfo);
    static ref<sceneObject> spawnInventoryObject(ref<sceneObject> currentInventoryObjectTemplate, vector3 position, int amount,
            shared<inventoryInfo> newInventoryInfo);

    // For tools
    void addNewInventoryObject(int categoryIndex, shared<inventoryInfo> newInventoryInfo);

    void addNewInventoryObject(int categoryIndex) { addNewInventoryObject(categoryIndex, std::make_shared<inventoryInfo>()); }

    void removeInventoryObject(int categoryIndex, int objectIndex);
    void updateSingleInventoryList();  ///< Numbers all entries and puts them in a row.
    void updateCategory();
    void updateInventoryList();
    void updateInventoryTemplate(int categoryIndex, int index);

    void createInventoryTemplate(int, int) {}

    void removeInventoryTemplate(int, int) {}

    void addNewCategory();
    void removeCategory(int categoryIndex);
    void removeAllCategories();
    void addCopyOfInventoryObject(int categoryIndex, int index);
    void addObjectInfoIntoInventoryList();
    void setInventoryCaptureIcon(shared<inventoryInfo> info, ref<texture> texture);

    std::string getDataPath() const { return relativePathCaptures + "/"; }

    void saveInventoryListToFile() {
        if (mainInventoryListManagerData) mainInventoryListManagerData->inventoryList = inventoryCategoryInfoList;
    }

    void loadInventoryListFromFile();

    void setInventoryCaptureToolOpenState(bool state) { inventoryCaptureToolOpen = state; }

protected:
    void dataLoaded() override { updateCategory(), updateSingleInventoryList(); }

private:
    void writeToTemplate(const inventoryInfo& entry);
};
