#include "save/writers/saveAbilityKeysInfo.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"

std::optional<saveAbilityKeysInfo::wishes> saveAbilityKeysInfo::wanted() {
    const auto keys = mainPlayerAbilitiesUISystem;
    if (!keys || !keys->abilityListManagerEnabled || !keys->mainPlayerAbilitiesSystem) return std::nullopt;
    return wishes{true, true};
}
void saveAbilityKeysInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool) {
    const auto chosen = mainPlayerAbilitiesUISystem->mainPlayerAbilitiesSystem->currentAbilityInfo;
    const auto kept = std::make_shared<persistanceAbilityKeysInfo>(playerID, chosen ? chosen->Name : "");
    for (const auto& key : mainPlayerAbilitiesUISystem->dpadIconInfoList) kept->abilityNameList.push_back(key->abilityName);
    recordsIn(currentSaveDataPath).keep(saveNumber, kept);
}
/// Their start puts them there, and leaves out what he doesn't have in this scene.
void saveAbilityKeysInfo::loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool) {
    const auto his = recordsIn(currentSaveDataPath).of(saveNumberToLoad, playerID);
    if (!his) return;
    playerAbilitiesUISystem& keys = *mainPlayerAbilitiesUISystem;
    for (std::size_t i = 0; i < std::min(his->abilityNameList.size(), keys.dpadIconInfoList.size()); ++i) keys.dpadIconInfoList[i]->abilityName = his->abilityNameList[i];
    if (const int chosen = keys.mainPlayerAbilitiesSystem->placeOfEnabled(his->currentAbilityName); chosen >= 0) keys.mainPlayerAbilitiesSystem->currentAbilityIndex = chosen;
}
