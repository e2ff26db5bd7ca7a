#pragma once
#include "core/playerComponentsManager.h"
#include "save/saveGameInfo.h"

/// What all writers have in common: they keep and give back something only if it is there and wants it.
class componentWriter : public saveGameInfo {
public:
    void saveGame(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGame(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void saveGameFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;

protected:
    struct saveLoadFlags {
        bool save, load;  ///< Not loaded, it begins as in a game without a save.
    };

    /// As the written component is set; none while that is missing or not in use.
    virtual std::optional<saveLoadFlags> getSaveLoadFlags() { return std::nullopt; }

    virtual void saveGameContent(int, int, const std::string&, bool) {}

    virtual void loadGameContent(int, int, const std::string&, bool) {}

    virtual void saveGameContentFromEditor(int, int, const std::string&, bool) {}

    /// A part of the player whose writer this is, else the scene's first.
    template <class T>
    ref<T> partOrFirst(ref<T> playerComponentsManager::*part) const {
        const auto found = partOf(savedPlayer(), part);
        return found ? found : world().first<T>();
    }

    ref<sceneObject> savedPlayer() const;
    bool belongsToFirstPlayer() const;  ///< Only his record restores what all share: another player's may be older.
};

/// What a writer tells if it is asked to.
class writerLog {
public:
    explicit writerLog(bool isWanted) : isWanted_(isWanted) {}

    void printLine(const std::string& text) const;

    template <class T>
    void printValue(const std::string& label, const T& content) const {
        if (isWanted_) printLine(label + text(content));
    }

    void printSeparator() const { printLine("\n\n"); }

    void printHeading(const std::string& text) const { printSeparator(), printLine(text); }

    /// After a file was searched for the records that this save replaces.
    void printSaveSummary(const std::string& amountLabel, std::size_t amount, int saveNumber, bool saveLocated, bool playerLocated,
            int playerID, const char* title = nullptr) const;
    void printLoadSummary(const std::string& saveNumberLabel, int saveNumber, const std::string& amountLabel, std::size_t amount) const;

private:
    static std::string text(const std::string& s) { return s; }

    template <class T>
    static std::string text(const T& content) {
        return toText(content);
    }

    bool isWanted_;
};
