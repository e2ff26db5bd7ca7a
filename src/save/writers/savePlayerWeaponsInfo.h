#pragma once
#include "save/records/weaponRecords.h"
#include "save/writers/slotWriter.h"

class IKWeaponSystem;
struct inventoryInfo;

/// A character's firearms: rounds and attachments. Inventory and bank bring back their own: of those stand here
/// only the attachments, and which one was in his hand.
class savePlayerWeaponsInfo : public slotWriter<&persistanceWeaponListBySaveSlotInfo::playerWeaponList> {
public:
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    std::vector<shared<persistanceWeaponInfo>> persistanceInfoList;  ///< Of the last load.

    void initializeValues();

    void initializeValuesOnComponent() override { initializeValues(); }

    shared<persistanceWeaponListByPlayerInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;

private:
    void addInventoryAndBankWeapons(persistanceWeaponListByPlayerInfo& playerRecord) const;
    void restoreAttachments();
    void restoreAmmo();
    void setStartWeapon(const std::string& name);
    bool countsAsInHand(const inventoryInfo& item) const;
    routine drawFromQuickSlots(std::string name);
    routine drawShield(std::string name);
    void drawSavedWeapon(const std::string& name);
    void restoreWeapons();
    ref<IKWeaponSystem> findOrCreateWeapon(const persistanceWeaponInfo& saved);
    routineSlot drawWeaponRoutine, drawShieldRoutine;
};
