#include "blocks/named.h"
#include "core/gameManager.h"
#include "input/inputManager.h"
#include "platform/storage/files.h"
#include "platform/storage/nrbf.h"
#include <filesystem>

using groups = std::vector<std::shared_ptr<inputManager::multiAxes>>;

std::string inputManager::getDataPath(const std::string& fileNameToUse) {
    const std::string folder = useRelativePath ? saveFileFolderName : persistentFolder() + "/" + saveFileFolderName;
    std::error_code failed;
    std::filesystem::create_directories(folder, failed);
    if (failed) logWarning("the input folder " + folder + " cannot be made: " + failed.message(), this);
    return folder + "/" + fileNameToUse;
}

/// What the player has chosen: names, keys and buttons. The rest keeps its defaults.
bool inputManager::writeTable(const std::string& fileName) {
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
    if (writeFileSafely(getDataPath(fileName), toNrbf(written))) return true;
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
/// The stored one of its name; of several with one name the one that comes as late among them.
static std::shared_ptr<inputManager::Axes> storedFor(std::size_t action, const inputManager::multiAxes& group, const inputManager::multiAxes& stored) {
    const std::string& name = group.axes[action]->Name;
    const auto isCalledSo = [&](const auto& a) { return a->Name == name; };
    auto before = std::count_if(group.axes.begin(), group.axes.begin() + static_cast<std::ptrdiff_t>(action), isCalledSo);
    const auto at = std::find_if(stored.axes.begin(), stored.axes.end(), [&](const auto& a) { return isCalledSo(a) && before-- == 0; });
    return at == stored.axes.end() ? nullptr : *at;
}
/// Takes the player's keys; the buttons on the screen and the menu are the scene's business, and may have changed since.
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
    const bool isSameTable = haveSameActions(*stored, multiAxesList);
    for (std::size_t g = 0; g < multiAxesList.size(); ++g) {
        multiAxes& group = *multiAxesList[g];
        const auto storedGroup = isSameTable ? (*stored)[g] : firstNamed(*stored, group.axesName, &multiAxes::axesName);
        if (!storedGroup) continue;
        if (isSameTable) group.currentlyActive = true;
        for (std::size_t a = 0; a < group.axes.size(); ++a) {
            Axes& action = *group.axes[a];
            const auto storedAction = isSameTable ? storedGroup->axes[a] : storedFor(a, group, *storedGroup);
            if (!storedAction) continue;
            if (isSameTable) action.actionEnabled = storedAction->actionEnabled;
            action.key = storedAction->key;
            action.keyButton = keyName(action.key);
            action.joystickButton = storedAction->joystickButton;
        }
    }
    return true;
}

/// The table as the player left it; the scene's own at the first start.
void inputManager::loadOrCreateTable() {
    ownKeys.clear();
    for (const auto& group : multiAxesList) for (const auto& action : group->axes) ownKeys.emplace_back(action->key, action->joystickButton);
    if (loadOption == loadType::loadEditorConfig) return;
    if (touchPlatform || !fileExists(getDataPath(saveFileName)) || !readTable(saveFileName)) saveButtonsInputFromInspector(saveFileName);
}

void inputManager::takeBackOwnKeys() {
    say("");
    dropDoubtfulChoice();
    auto own = ownKeys.begin();
    for (const auto& group : multiAxesList)
        for (const auto& action : group->axes) {
            if (own == ownKeys.end()) break;   // it came later
            std::tie(action->key, action->joystickButton) = *own++;
            action->keyButton = keyName(action->key);
        }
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
