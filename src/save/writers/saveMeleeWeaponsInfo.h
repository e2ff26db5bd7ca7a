#pragma once
#include "save/records/weaponRecords.h"
#include "save/writers/slotWriter.h"

/// The melee weapons that a character owns, and his shield, unless they are in the inventory.
class saveMeleeWeaponsInfo : public listWriter<saveMeleeWeaponsInfo, &persistanceMeleeWeaponListBySaveSlotInfo::meleeWeaponList,
                                     &persistanceMeleeWeaponInfo::meleeList> {
public:
    saveMeleeWeaponsInfo() : listWriter({"melee weapons", "", "Melee Weapons", "Number of Melee Weapons: "}) {}

    ref<meleeWeaponsGrabbedManager> mainMeleeWeaponsGrabbedManager;
    std::vector<shared<persistanceMeleeInfo>> persistanceInfoList;  ///< Of the last load.

    shared<persistanceMeleeWeaponInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;

private:
    routine wearShield(std::string name);
    routineSlot shieldRoutine;
};
