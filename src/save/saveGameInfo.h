#pragma once
#include "platform/scene/component.h"

/// Keeps one part of a character or of the scene in a file of its own, and gives it back as the next scene begins. What it
/// writes waits in the folder (`blocks/saveFolder.h`) until whoever saves the whole game has it written.
class saveGameInfo : public component {
public:
    // The slot, the player's ID, the file's path, and whether to log.
    virtual void saveGame(int, int, const std::string&, bool) {}

    virtual void loadGame(int, int, const std::string&, bool) {}

    virtual void saveGameFromEditor(int, int, const std::string&, bool) {}  ///< For tools: writes what data has configured.

    /// The slot from which all began, the one into which this scene saves for the first time, and the file's path.
    virtual void copySlot(int, int, const std::string&) {}

    virtual void initializeValuesOnComponent() {}  ///< For a game that begins without a save.
};
