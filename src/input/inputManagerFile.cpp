#include "blocks/named.h"
#include "core/gameManager.h"
#include "input/inputManager.h"
#include "platform/storage/files.h"
#include "platform/storage/nrbf.h"
#include <filesystem>

using bindingTable = std::vector<shared<inputManager::multiAxes>>;

std::string inputManager::getDataPath(const std::string& fileNameToUse) {
    const std::string folder = useRelativePath ? saveFileFolderName : persistentFolder() + "/" + saveFileFolderName;
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    if (error) logWarning("the input folder " + folder + " cannot be made: " + error.message(), this);
    return folder + "/" + fileNameToUse;
}

/// Names, keys and buttons. The rest keeps its defaults.
bindingTable inputManager::currentBindings() const {
    bindingTable copiedGroups;
    for (const auto& group : multiAxesList) {
        copiedGroups.push_back(std::make_shared<multiAxes>());
        copiedGroups.back()->axesName = group->axesName;
        for (const auto& action : group->axes) {
            Axes copiedAction;
            copiedAction.Name = action->Name;
            copiedAction.actionEnabled = action->actionEnabled;
            copiedAction.key = action->key;
            copiedAction.keyButton = keyName(action->key);
            copiedAction.joystickButton = action->joystickButton;
            copiedAction.touchButtonIndex = action->touchButtonIndex;
            copiedAction.touchButtonPanelIndex = action->touchButtonPanelIndex;
            copiedGroups.back()->axes.push_back(std::make_shared<Axes>(std::move(copiedAction)));
        }
    }
    return copiedGroups;
}

/// Beside the table lies what the scene itself had: what is the same in both, nobody has chosen.
static std::string sceneBindingsPath(const std::string& path) { return path + ".scene"; }

bool inputManager::writeBindings(const std::string& fileName) {
    const std::string path = getDataPath(fileName);
    const auto both = [](bindingTable here, const bindingTable& elsewhere) {
        here.insert(here.end(), elsewhere.begin(), elsewhere.end());
        return toNrbf(here);
    };
    if (writeFileSafely(sceneBindingsPath(path), both(sceneBindings, otherScenesOwnBindings))
            && writeFileSafely(path, both(currentBindings(), otherScenesBindings)))
        return true;
    logWarning("the input file " + fileName + " could not be written", this);
    return false;
}

static bool isValid(const bindingTable& table) {
    for (const auto& group : table)
        for (const auto& action : group->axes) {
            const auto button = static_cast<int>(action->joystickButton);
            if (keyName(action->key).empty() || button < -1 || button > static_cast<int>(inputManager::joystickButtons::RightTrigger))
                return false;
            if (action->touchButtonPanelIndex < 0 || action->touchButtonIndex < 0) return false;
        }
    return true;
}

/// The same groups and actions in the same order.
static bool haveSameActions(const bindingTable& a, const bindingTable& b) {
    const auto sameName = [](const auto& x, const auto& y) { return x->Name == y->Name; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](const auto& x, const auto& y) {
        return x->axesName == y->axesName && std::equal(x->axes.begin(), x->axes.end(), y->axes.begin(), y->axes.end(), sameName);
    });
}

/// The index of the action with the same name; of several such, the one that is as far down among them. -1: there is none.
static int matchingActionIndex(const inputManager::multiAxes& stored, const inputManager::multiAxes& group, std::size_t actionIndex) {
    const std::string& name = group.axes[actionIndex]->Name;
    const auto hasName = [&](const auto& a) { return a->Name == name; };
    auto precedingCount = std::count_if(group.axes.begin(), group.axes.begin() + static_cast<std::ptrdiff_t>(actionIndex), hasName);
    const auto at =
            std::find_if(stored.axes.begin(), stored.axes.end(), [&](const auto& a) { return hasName(a) && precedingCount-- == 0; });
    return at == stored.axes.end() ? -1 : static_cast<int>(at - stored.axes.begin());
}

/// Leaves the groups that a scene has, and answers the others.
static bindingTable takeOthers(bindingTable& table, const bindingTable& scene) {
    const auto others = std::ranges::stable_partition(table,
            [&](const auto& group) { return indexNamed(scene, group->axesName, &inputManager::multiAxes::axesName) >= 0; });
    const bindingTable taken(others.begin(), others.end());
    table.erase(others.begin(), others.end());
    return taken;
}

/// A three-way merge of the player's table and the scene's; the base is the scene's table of the time when he saved.
/// False: the file cannot be used, and the table stays as it is.
bool inputManager::readBindings(const std::string& fileName) {
    const std::string path = getDataPath(fileName);
    const auto content = readFile(path);
    if (!content) return false;
    std::string_view data = *content;
    std::string fault;
    auto stored = fromNrbf<bindingTable>(data, fault);
    if (!stored || !isValid(*stored)) {
        logWarning("the input file " + fileName + " is damaged" + (fault.empty() ? "" : ": " + fault) + ". It is kept as "
                        + setFileAside(path),
                this);
        return false;
    }
    const std::string baseContent = readFile(sceneBindingsPath(path)).value_or("");
    data = baseContent;
    auto base = fromNrbf<bindingTable>(data, fault);
    const bool hasBase = base && haveSameActions(*stored, *base);
    if (hasBase) otherScenesBindings = takeOthers(*stored, multiAxesList), otherScenesOwnBindings = takeOthers(*base, multiAxesList);
    const bool hasSameActions = haveSameActions(*stored, multiAxesList);
    restoreSceneBindings();
    for (std::size_t g = 0; g < multiAxesList.size(); ++g) {
        multiAxes& group = *multiAxesList[g];
        const int groupIndex = hasSameActions ? static_cast<int>(g) : indexNamed(*stored, group.axesName, &multiAxes::axesName);
        if (groupIndex < 0) continue;
        if (hasSameActions) group.currentlyActive = true;
        for (std::size_t a = 0; a < group.axes.size(); ++a) {
            const int actionIndex = matchingActionIndex(*(*stored)[groupIndex], group, a);
            if (actionIndex < 0) continue;
            const auto merge = [&](auto Axes::*member) {
                const auto& playerValue = (*(*stored)[groupIndex]->axes[actionIndex]).*member;
                if (!hasBase || (*(*base)[groupIndex]->axes[actionIndex]).*member != playerValue) (*group.axes[a]).*member = playerValue;
            };
            if (hasSameActions) merge(&Axes::actionEnabled);
            merge(&Axes::key);
            merge(&Axes::joystickButton);
            group.axes[a]->keyButton = keyName(group.axes[a]->key);
        }
    }
    return true;
}

/// The table as the player left it; the scene's own at the first start.
void inputManager::loadOrCreateBindings() {
    sceneBindings = currentBindings();
    if (loadOption == loadType::loadEditorConfig) return;
    if (touchPlatform || !fileExists(getDataPath(saveFileName)) || !readBindings(saveFileName)) saveButtonsInputFromInspector(saveFileName);
}

void inputManager::restoreSceneBindings() {
    for (int g = 0; g < std::ssize(sceneBindings); ++g)
        for (int a = 0; a < std::ssize(sceneBindings[g]->axes); ++a) {
            const Axes& sceneAction = *sceneBindings[g]->axes[a];
            if (Axes* action = actionAt(g, a))
                std::tie(action->key, action->keyButton, action->joystickButton) =
                        std::tie(sceneAction.key, sceneAction.keyButton, sceneAction.joystickButton);
        }
}

void inputManager::takeBackOwnKeys() {
    showMessage("");
    tryEndCapture();
    restoreSceneBindings();
    updateRebindButtons();
    newKeyAssigned = true;
}

void inputManager::saveButtonsInputFromInspector(const std::string& fileNameToUse) {
    if (writeBindings(fileNameToUse)) logInformation("Current Input Saved in " + fileNameToUse, this);
}

void inputManager::loadButtonsInputFromInspector(const std::string& fileNameToUse) {
    if (!fileExists(getDataPath(fileNameToUse)))
        return logInformation("File located in " + fileNameToUse
                        + " doesn't exist, make sure the file is created previously to load it in the editor",
                this);
    if (!readBindings(fileNameToUse)) return;
    resolveTouchButtons();
    updateRebindButtons();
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
