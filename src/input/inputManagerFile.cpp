#include "blocks/named.h"
#include "core/gameManager.h"
#include "input/inputManager.h"
#include "platform/storage/files.h"
#include "platform/storage/nrbf.h"
#include <filesystem>

using groups = std::vector<shared<inputManager::multiAxes>>;

std::string inputManager::getDataPath(const std::string& fileNameToUse) {
    const std::string folder = useRelativePath ? saveFileFolderName : persistentFolder() + "/" + saveFileFolderName;
    std::error_code failed;
    std::filesystem::create_directories(folder, failed);
    if (failed) logWarning("the input folder " + folder + " cannot be made: " + failed.message(), this);
    return folder + "/" + fileNameToUse;
}

/// Names, keys and buttons. The rest keeps its defaults.
groups inputManager::tableToKeep() const {
    groups written;
    for (const auto& group : multiAxesList) {
        written.push_back(std::make_shared<multiAxes>());
        written.back()->axesName = group->axesName;
        for (const auto& action : group->axes) {
            Axes kept;
            kept.Name = action->Name;
            kept.actionEnabled = action->actionEnabled;
            kept.key = action->key;
            kept.keyButton = keyName(action->key);
            kept.joystickButton = action->joystickButton;
            kept.touchButtonIndex = action->touchButtonIndex;
            kept.touchButtonPanelIndex = action->touchButtonPanelIndex;
            written.back()->axes.push_back(std::make_shared<Axes>(std::move(kept)));
        }
    }
    return written;
}
/// Beside the table lies what the scene itself had: what is the same in both, nobody has chosen.
static std::string ownPath(const std::string& path) { return path + ".scene"; }
bool inputManager::writeTable(const std::string& fileName) {
    const std::string path = getDataPath(fileName);
    if (writeFileSafely(ownPath(path), toNrbf(ownTable)) && writeFileSafely(path, toNrbf(tableToKeep()))) return true;
    logWarning("the input file " + fileName + " could not be written", this);
    return false;
}

static bool isSound(const groups& table) {
    for (const auto& group : table)
        for (const auto& action : group->axes) {
            const auto button = static_cast<int>(action->joystickButton);
            if (keyName(action->key).empty() || button < -1 || button > static_cast<int>(inputManager::joystickButtons::RightTrigger)) return false;
            if (action->touchButtonPanelIndex < 0 || action->touchButtonIndex < 0) return false;
        }
    return true;
}
/// The same groups and actions in the same order.
static bool haveSameActions(const groups& a, const groups& b) {
    const auto sameName = [](const auto& x, const auto& y) { return x->Name == y->Name; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](const auto& x, const auto& y) {
        return x->axesName == y->axesName && std::equal(x->axes.begin(), x->axes.end(), y->axes.begin(), y->axes.end(), sameName);
    });
}
/// Where the one of its name is; of several with one name that of the one that comes as late among them. -1 when there is none.
static int indexIn(const inputManager::multiAxes& stored, const inputManager::multiAxes& group, std::size_t action) {
    const std::string& name = group.axes[action]->Name;
    const auto isCalledSo = [&](const auto& a) { return a->Name == name; };
    auto before = std::count_if(group.axes.begin(), group.axes.begin() + static_cast<std::ptrdiff_t>(action), isCalledSo);
    const auto at = std::find_if(stored.axes.begin(), stored.axes.end(), [&](const auto& a) { return isCalledSo(a) && before-- == 0; });
    return at == stored.axes.end() ? -1 : static_cast<int>(at - stored.axes.begin());
}
/// A three-way merge of the player's table and the scene's; the base is the scene's table of the time when he saved.
/// False: the file cannot be used, and the table stays as it is.
bool inputManager::readTable(const std::string& fileName) {
    const std::string path = getDataPath(fileName);
    const auto content = readFile(path);
    if (!content) return false;
    std::string_view data = *content;
    std::string fault;
    const auto stored = fromNrbf<groups>(data, fault);
    if (!stored || !isSound(*stored)) {
        logWarning("the input file " + fileName + " is damaged" + (fault.empty() ? "" : ": " + fault) + ". It is kept as " + setFileAside(path), this);
        return false;
    }
    const std::string ownContent = readFile(ownPath(path)).value_or("");
    data = ownContent;
    const auto own = fromNrbf<groups>(data, fault);
    const bool knowsOwn = own && haveSameActions(*stored, *own), isSameTable = haveSameActions(*stored, multiAxesList);
    restoreOwnKeys();
    for (std::size_t g = 0; g < multiAxesList.size(); ++g) {
        multiAxes& group = *multiAxesList[g];
        const int from = isSameTable ? static_cast<int>(g) : indexNamed(*stored, group.axesName, &multiAxes::axesName);
        if (from < 0) continue;
        if (isSameTable) group.currentlyActive = true;
        for (std::size_t a = 0; a < group.axes.size(); ++a) {
            const int at = indexIn(*(*stored)[from], group, a);
            if (at < 0) continue;
            const auto take = [&](auto Axes::*what) {
                const auto& its = (*(*stored)[from]->axes[at]).*what;
                if (!knowsOwn || (*(*own)[from]->axes[at]).*what != its) (*group.axes[a]).*what = its;
            };
            if (isSameTable) take(&Axes::actionEnabled);
            take(&Axes::key);
            take(&Axes::joystickButton);
            group.axes[a]->keyButton = keyName(group.axes[a]->key);
        }
    }
    return true;
}

/// The table as the player left it; the scene's own at the first start.
void inputManager::loadOrCreateTable() {
    ownTable = tableToKeep();
    if (loadOption == loadType::loadEditorConfig) return;
    if (touchPlatform || !fileExists(getDataPath(saveFileName)) || !readTable(saveFileName)) saveButtonsInputFromInspector(saveFileName);
}

void inputManager::restoreOwnKeys() {
    for (int g = 0; g < std::ssize(ownTable); ++g)
        for (int a = 0; a < std::ssize(ownTable[g]->axes); ++a) {
            const Axes& own = *ownTable[g]->axes[a];
            if (Axes* action = actionAt(g, a)) std::tie(action->key, action->keyButton, action->joystickButton) = std::tie(own.key, own.keyButton, own.joystickButton);
        }
}
void inputManager::takeBackOwnKeys() {
    say("");
    giveUpChoice();
    restoreOwnKeys();
    takeKeysFromTable();
    newKeyAssigned = true;
}

void inputManager::saveButtonsInputFromInspector(const std::string& fileNameToUse) {
    if (writeTable(fileNameToUse)) logInformation("Current Input Saved in " + fileNameToUse, this);
}
void inputManager::loadButtonsInputFromInspector(const std::string& fileNameToUse) {
    if (!fileExists(getDataPath(fileNameToUse)))
        return logInformation("File located in " + fileNameToUse + " doesn't exist, make sure the file is created previously to load it in the editor", this);
    if (!readTable(fileNameToUse)) return;
    resolveTouchButtons();
    takeKeysFromTable();
    logInformation("Input File Loaded from " + fileNameToUse, this);
}
void inputManager::saveCurrentInputAsDefault() {
    getGameManagerSettings();
    saveButtonsInputFromInspector(defaultSaveFileName);
}
void inputManager::saveButtonsInputToSaveFile() {
    getGameManagerSettings();
    saveButtonsInputFromInspector(saveFileName);
}
void inputManager::setCurrentInputToDefault() {
    getGameManagerSettings();
    loadButtonsInputFromInspector(defaultSaveFileName);
}
void inputManager::loadButtonsInspectorFromSaveFile() {
    getGameManagerSettings();
    loadButtonsInputFromInspector(saveFileName);
}
