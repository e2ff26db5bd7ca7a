/*
 * Decides whether a component's state is saved or loaded, and prints what writers report about it.
 * Saving and loading first ask getSaveLoadFlags and pass on to the derived writer's content
 * methods only if the flags allow it, so those methods may rely on whatever it has checked or
 * looked up. The log prints through printLine, which stays silent unless output is wanted.
 */
#include "save/writers/componentWriter.h"
#include "core/playerCharactersManager.h"
#include "save/saveGameSystem.h"

void componentWriter::saveGame(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    if (const auto flags = getSaveLoadFlags(); flags && flags->save)
        saveGameContent(saveNumber, playerID, currentSaveDataPath, showDebugInfo);
}

// Without flags, nothing is touched; with flags but load false, the component gets its initial
// values instead of the saved ones.
void componentWriter::loadGame(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const auto flags = getSaveLoadFlags();
    if (flags && flags->load) loadGameContent(saveNumberToLoad, playerID, currentSaveDataPath, showDebugInfo);
    else if (flags) initializeValuesOnComponent();
}

// The flags aren't asked for here, so the content method can't count on what getSaveLoadFlags
// prepares.
void componentWriter::saveGameFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    saveGameContentFromEditor(saveNumber, playerID, currentSaveDataPath, showDebugInfo);
}

ref<sceneObject> componentWriter::savedPlayer() const {
    const auto saveSystem = object().getAbove<saveGameSystem>();
    return saveSystem ? saveSystem->playerControllerSceneObject : nullptr;
}

// Without a manager of characters, the record counts as the first player's.
bool componentWriter::belongsToFirstPlayer() const {
    const auto players = world().first<playerCharactersManager>();
    return !players || players->getMainPlayerSceneObject() == savedPlayer();
}

void writerLog::printLine(const std::string& text) const {
    if (isWanted_) logInformation(text);
}

void writerLog::printSaveSummary(const std::string& amountLabel, std::size_t amount, int saveNumber, bool saveLocated, bool playerLocated,
        int playerID, const char* title) const {
    printSeparator();
    printLine("EXTRA INFO\n");
    if (title) printLine(title);
    printValue(amountLabel, static_cast<int>(amount));
    printValue("Current Save Number ", saveNumber);
    printValue("Save Located ", saveLocated);
    printValue("Player Located ", playerLocated);
    printValue("Player ID ", playerID);
}

// An empty amountLabel leaves the amount out.
void writerLog::printLoadSummary(const std::string& saveNumberLabel, int saveNumber, const std::string& amountLabel,
        std::size_t amount) const {
    printSeparator();
    printValue(saveNumberLabel, saveNumber);
    if (!amountLabel.empty()) printValue(amountLabel, static_cast<int>(amount));
}
