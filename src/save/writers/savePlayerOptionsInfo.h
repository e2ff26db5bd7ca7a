/*
 * Declares how the options of a player pass between the options editor and a save slot, with
 * listWriter as the base that is told which lists of records to use.
 */
#pragma once
#include "save/records/characterRecords.h"
#include "save/writers/slotWriter.h"

/// What a player has chosen in the options, by their places.
class savePlayerOptionsInfo : public listWriter<savePlayerOptionsInfo, &persistancePlayerOptionsListBySaveSlotInfo::playerOptionsList,
                                      &persistancePlayerOptionsInfo::optionsList> {
public:
    savePlayerOptionsInfo() : listWriter({"player options", "Number of options: ", "Player Options", "Number of Player Options: "}) {}

    // Has to be set from outside; while it is null or its editor is disabled, the writer gives no
    // flags.
    ref<playerOptionsEditorSystem> mainPlayerOptionsEditorSystem;
    std::vector<shared<persistanceOptionsInfo>> persistanceInfoList;  ///< Of the last load.

    shared<persistancePlayerOptionsInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
};
