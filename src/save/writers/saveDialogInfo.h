#pragma once
#include "save/records/storyRecords.h"
#include "save/writers/slotWriter.h"

class dialogManager;

/// How far the conversations have got, in this scene and in those where the player has been before.
class saveDialogInfo : public listWriter<saveDialogInfo, &persistanceDialogContentListBySaveSlotInfo::playerDialogContentList,
                               &persistancePlayerDialogContentInfo::dialogContentList> {
public:
    saveDialogInfo() : listWriter({"dialog", "", "Dialogs", "Number of dialog: "}) {}

    ref<dialogManager> mainDialogManager;
    std::string mainDialogManagerName = "Dialog Manager";
    std::vector<shared<persistanceDialogContentInfo>> persistanceInfoList;  ///< Of the last load.

    void getMainManager();
    shared<persistancePlayerDialogContentInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
};
