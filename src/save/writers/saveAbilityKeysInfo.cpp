#include "save/writers/saveAbilityKeysInfo.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"

std::optional<saveAbilityKeysInfo::saveLoadFlags> saveAbilityKeysInfo::getSaveLoadFlags() {
    const auto abilitiesUI = mainPlayerAbilitiesUISystem;
    if (!abilitiesUI || !abilitiesUI->abilityListManagerEnabled || !abilitiesUI->mainPlayerAbilitiesSystem) return std::nullopt;
    return saveLoadFlags{true, true};
}

void saveAbilityKeysInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool) {
    const auto chosen = mainPlayerAbilitiesUISystem->mainPlayerAbilitiesSystem->currentAbilityInfo;
    const auto record = std::make_shared<persistanceAbilityKeysInfo>(playerID, chosen ? chosen->Name : "");
    for (const auto& key : mainPlayerAbilitiesUISystem->dpadIconInfoList) record->abilityNameList.push_back(key->abilityName);
    openRecords(currentSaveDataPath).store(saveNumber, record);
}

/// Only noted here: both components apply it as they start, and leave out abilities that he lacks in this scene.
void saveAbilityKeysInfo::loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool) {
    const auto saved = openRecords(currentSaveDataPath).find(saveNumberToLoad, playerID);
    if (!saved) return;
    playerAbilitiesUISystem& abilitiesUI = *mainPlayerAbilitiesUISystem;
    for (std::size_t i = 0; i < std::min(saved->abilityNameList.size(), abilitiesUI.dpadIconInfoList.size()); ++i)
        abilitiesUI.dpadIconInfoList[i]->abilityName = saved->abilityNameList[i];
    if (const int chosenIndex = abilitiesUI.mainPlayerAbilitiesSystem->indexOfEnabled(saved->currentAbilityName); chosenIndex >= 0)
        abilitiesUI.mainPlayerAbilitiesSystem->currentAbilityIndex = chosenIndex;
}
