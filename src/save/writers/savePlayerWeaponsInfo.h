#pragma once
#include "save/records/weaponRecords.h"
#include "save/writers/slotWriter.h"

class IKWeaponSystem;
struct inventoryInfo;

/// A character's firearms: rounds, and what sits on them. Those that live in the pockets come back with these; here stands
/// only what sits on each of them, and on those in the bank, and which one was in his hand.
class savePlayerWeaponsInfo : public slotWriter<&persistanceWeaponListBySaveSlotInfo::playerWeaponList> {
public:
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    std::vector<shared<persistanceWeaponInfo>> persistanceInfoList;   ///< Of the last load.

    void initializeValues();
    void initializeValuesOnComponent() override { initializeValues(); }
    shared<persistanceWeaponListByPlayerInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    std::optional<wishes> wanted() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;

private:
    void addThings(persistanceWeaponListByPlayerInfo& kept) const;
    void giveToThings();
    void giveReserves();
    void chooseAgain(const std::string& name);
    bool isInHand(const inventoryInfo& its) const;
    routine drawFromBar(std::string name);
    routine drawShield(std::string name);
    void drawAgain(const std::string& name);
    void giveToWeapons();
    ref<IKWeaponSystem> weaponOf(const persistanceWeaponInfo& saved);
    routineSlot drawing, drawingShield;
};
