/*
 * Declares the writer that moves a character's inventory between its manager and a save slot.
 * Loaded objects rest in persistanceInfoList between the reading of the file and the filling of
 * the manager.
 */
#pragma once
#include "save/records/inventoryRecords.h"
#include "save/writers/slotWriter.h"

struct inventoryListElement;

/// What a character carries.
class savePlayerInventoryInfo : public slotWriter<&persistanceInventoryListBySaveSlotInfo::playerInventoryList> {
public:
    // No method of this class searches for it, so it has to be set from outside; while it is null
    // there are no flags.
    ref<inventoryManager> mainInventoryManager;
    std::vector<shared<inventoryListElement>> persistanceInfoList;  ///< Of the last load.

    void initializeValues();

    void initializeValuesOnComponent() override { initializeValues(); }

    shared<persistanceInventoryListByPlayerInfo> getPersistanceList(int playerID, bool showDebugInfo);
    shared<persistanceInventoryListByPlayerInfo> getPersistanceInventoryListElement(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void saveGameContentFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;

private:
    // Changes the loaded elements in place, so it has to run after the file is read and before the
    // manager gets the list.
    void leaveOutExcessiveAmounts();
    bool wasRecordFound = false;  // he was saved in that slot, perhaps with nothing
};
