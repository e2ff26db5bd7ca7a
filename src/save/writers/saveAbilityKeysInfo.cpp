/*
 * Saves and restores the abilities on a player's direct keys, the one he has chosen and the names
 * on his quick places. All of it is reached from the abilities' UI component, whose object also
 * leads to the inventory. Loading writes the key names and the chosen index straight into the
 * components, while the quick places are handed over as a list of names.
 */
#include "save/writers/saveAbilityKeysInfo.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"
#include "core/playerComponentsManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotElement.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"

std::optional<saveAbilityKeysInfo::saveLoadFlags> saveAbilityKeysInfo::getSaveLoadFlags() {
    const auto abilitiesUI = mainPlayerAbilitiesUISystem;
    // Both content methods follow these two pointers unchecked, so they must be tested here.
    if (!abilitiesUI || !abilitiesUI->abilityListManagerEnabled || !abilitiesUI->mainPlayerAbilitiesSystem) return std::nullopt;
    return saveLoadFlags{true, true};
}

static ref<inventoryQuickAccessSlotsSystem> quickPlacesOf(const component& onBody) {
    const auto pockets = partOf(&onBody.object(), &playerComponentsManager::mainInventoryManager);
    return pockets ? pockets->mainInventoryQuickAccessSlotsSystem : nullptr;
}

void saveAbilityKeysInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool) {
    const auto chosen = mainPlayerAbilitiesUISystem->mainPlayerAbilitiesSystem->currentAbilityInfo;
    const auto record = std::make_shared<persistanceAbilityKeysInfo>(playerID, chosen ? chosen->Name : "");
    for (const auto& key : mainPlayerAbilitiesUISystem->dpadIconInfoList) record->abilityNameList.push_back(key->abilityName);
    if (const auto bar = quickPlacesOf(*mainPlayerAbilitiesUISystem)) {
        // Names still noted from a loaded game take precedence; the bar's slots are read only if
        // there are none and the bar is in use.
        record->quickPlaceNameList = bar->placesOfSavedGame;
        if (bar->useInventoryQuickAccessSlots && bar->placesOfSavedGame.empty())
            for (const auto& place : bar->quickAccessSlotInfoList) record->quickPlaceNameList.push_back(place->Name);
    }
    openRecords(currentSaveDataPath).store(saveNumber, record);
}

/// Only noted here: the components apply it as they start, and leave out what he lacks in this scene.
void saveAbilityKeysInfo::loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool) {
    const auto saved = openRecords(currentSaveDataPath).find(saveNumberToLoad, playerID);
    if (!saved) return;
    playerAbilitiesUISystem& abilitiesUI = *mainPlayerAbilitiesUISystem;
    // Keys are matched by position: four saved names on three keys lose the fourth, and two leave
    // the third key as it was.
    for (std::size_t i = 0; i < std::min(saved->abilityNameList.size(), abilitiesUI.dpadIconInfoList.size()); ++i)
        abilitiesUI.dpadIconInfoList[i]->abilityName = saved->abilityNameList[i];
    // A negative index keeps the present choice.
    if (const int chosenIndex = abilitiesUI.mainPlayerAbilitiesSystem->indexOfEnabled(saved->currentAbilityName); chosenIndex >= 0)
        abilitiesUI.mainPlayerAbilitiesSystem->currentAbilityIndex = chosenIndex;
    if (const auto bar = quickPlacesOf(abilitiesUI)) bar->placesOfSavedGame = saved->quickPlaceNameList;
}
