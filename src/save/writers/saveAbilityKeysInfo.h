#pragma once
#include "save/records/characterRecords.h"
#include "save/writers/slotWriter.h"

class playerAbilitiesUISystem;

/// Which ability a player has put on each direct key, and which one he has chosen; and what lies on his quick places.
class saveAbilityKeysInfo : public slotWriter<&persistanceAbilityKeysListBySaveSlotInfo::playerAbilityKeysList> {
public:
    ref<playerAbilitiesUISystem> mainPlayerAbilitiesUISystem;

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
};
