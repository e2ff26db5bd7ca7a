/*
 * Saves how far the dialogs have got and sets them again on load. A dialog is recognized by its
 * scene and ID together. Records that match no dialog at hand are carried over into the next
 * record, so progress made in other scenes isn't lost. getSaveLoadFlags must run first, since it
 * finds the manager that the other methods use unchecked.
 */
#include "save/writers/saveDialogInfo.h"
#include "core/MVX_Utils.h"
#include "world/dialog/dialogContentSystem.h"

void saveDialogInfo::getMainManager() {
    if (!mainDialogManager) mainDialogManager = MVX_Utils::findOrCreateManager<dialogManager>(mainDialogManagerName);
    if (mainDialogManager && mainDialogManager->dialogContentSystemList.empty()) mainDialogManager->getAllDialogContentSystemOnLevel();
}

std::optional<saveDialogInfo::saveLoadFlags> saveDialogInfo::getSaveLoadFlags() {
    getMainManager();
    if (!mainDialogManager || !mainDialogManager->dialogSystemEnabled) return std::nullopt;
    // Only saving can be switched off; loading is instead limited to the first player's record, in
    // loadInfoOnMainComponent.
    return saveLoadFlags{mainDialogManager->saveCurrentDialogContentToSaveFile, true};
}

static bool matches(const persistanceDialogContentInfo& saved, const dialogContentSystem& dialog) {
    return saved.dialogContentScene == dialog.dialogContentScene && saved.dialogContentID == dialog.dialogContentID;
}

shared<persistancePlayerDialogContentInfo> saveDialogInfo::getPersistanceList(int playerID, bool) {
    const auto record = std::make_shared<persistancePlayerDialogContentInfo>(playerID);
    const auto& dialogs = mainDialogManager->dialogContentSystemList;
    for (const auto& dialog : dialogs)
        if (dialog)
            record->dialogContentList.push_back(std::make_shared<persistanceDialogContentInfo>(dialog->dialogContentID,
                    dialog->dialogContentScene, dialog->currentDialogIndex));
    // In scene 2, a record of scene 1 with ID 4 matches no dialog and is passed on unchanged; a
    // record with a match gives way to the dialog's present index.
    for (const auto& saved : persistanceInfoList)  // those of other scenes
        if (std::ranges::none_of(dialogs, [&](const auto& dialog) { return dialog && matches(*saved, *dialog); }))
            record->dialogContentList.push_back(saved);
    return record;
}

void saveDialogInfo::loadInfoOnMainComponent() {
    if (!belongsToFirstPlayer()) return;
    const auto& dialogs = mainDialogManager->dialogContentSystemList;
    for (const auto& saved : persistanceInfoList) {
        const auto dialog = std::ranges::find_if(dialogs, [&](const auto& each) { return each && matches(*saved, *each); });
        if (dialog != dialogs.end()) (*dialog)->setCompleteDialogIndex(saved->currentDialogIndex);
    }
}
