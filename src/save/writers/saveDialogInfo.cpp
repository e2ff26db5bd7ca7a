#include "save/writers/saveDialogInfo.h"
#include "core/MVX_Utils.h"
#include "world/dialog/dialogContentSystem.h"

void saveDialogInfo::getMainManager() {
    if (!mainDialogManager) mainDialogManager = MVX_Utils::mainManager<dialogManager>(mainDialogManagerName);
    if (mainDialogManager && mainDialogManager->dialogContentSystemList.empty()) mainDialogManager->getAllDialogContentSystemOnLevel();
}
std::optional<saveDialogInfo::wishes> saveDialogInfo::wanted() {
    getMainManager();
    if (!mainDialogManager || !mainDialogManager->dialogSystemEnabled) return std::nullopt;
    return wishes{mainDialogManager->saveCurrentDialogContentToSaveFile, true};
}

static bool isOf(const persistanceDialogContentInfo& saved, const dialogContentSystem& its) {
    return saved.dialogContentScene == its.dialogContentScene && saved.dialogContentID == its.dialogContentID;
}

shared<persistancePlayerDialogContentInfo> saveDialogInfo::getPersistanceList(int playerID, bool) {
    const auto kept = std::make_shared<persistancePlayerDialogContentInfo>(playerID);
    const auto& here = mainDialogManager->dialogContentSystemList;
    for (const auto& its : here)
        if (its) kept->dialogContentList.push_back(std::make_shared<persistanceDialogContentInfo>(its->dialogContentID, its->dialogContentScene, its->currentDialogIndex));
    for (const auto& saved : persistanceInfoList)          // those of other scenes
        if (std::ranges::none_of(here, [&](const auto& its) { return its && isOf(*saved, *its); })) kept->dialogContentList.push_back(saved);
    return kept;
}

void saveDialogInfo::loadInfoOnMainComponent() {
    if (!isFirstPlayers()) return;
    const auto& here = mainDialogManager->dialogContentSystemList;
    for (const auto& saved : persistanceInfoList) {
        const auto its = std::ranges::find_if(here, [&](const auto& each) { return each && isOf(*saved, *each); });
        if (its != here.end()) (*its)->setCompleteDialogIndex(saved->currentDialogIndex);
    }
}
