#pragma once
#include "blocks/slotRecords.h"
#include "save/writers/componentWriter.h"

/// A writer with a file of its own that holds records of this kind, as `slotRecords` describes it.
template <auto players> class slotWriter : public componentWriter {
public:
    void beginSlot(int before, int saveNumber, const std::string& currentSaveDataPath) override { recordsIn(currentSaveDataPath).keepAsIn(before, saveNumber); }

protected:
    static auto recordsIn(const std::string& path) { return slotRecords(path, players); }
};

/// One that keeps a list of things for each player, as its component has them: `list` of his record. W is the writer itself.
template <class W, auto players, auto list> class listWriter : public slotWriter<players> {
protected:
    struct words { std::string kept, savedAmount, loaded, loadedAmount; };     ///< In reports. Some tell no amount.
    explicit listWriter(words w) : words_(std::move(w)) {}

    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override {
        const writersReport report(showDebugInfo);
        report.begin("Saving " + words_.kept);
        const auto his = itself().getPersistanceList(playerID, showDebugInfo);
        auto file = this->recordsIn(currentSaveDataPath);
        if (!words_.savedAmount.empty())
            report.saved(words_.savedAmount, ((*his).*list).size(), saveNumber, bool(file.slot(saveNumber)), bool(file.of(saveNumber, playerID)), playerID);
        file.keep(saveNumber, his);
    }
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override {
        const writersReport report(showDebugInfo);
        report.begin("Loading " + words_.kept);
        const auto his = this->recordsIn(currentSaveDataPath).of(saveNumberToLoad, playerID);
        isInFile = bool(his);
        auto& things = itself().persistanceInfoList;
        things = his ? (*his).*list : std::decay_t<decltype(things)>();
        report.loaded(words_.loaded + " Loaded in Save Number ", saveNumberToLoad, words_.loadedAmount, things.size());
        itself().loadInfoOnMainComponent();
    }
    bool isInFile = false;                     // he was saved in that slot, perhaps without any

private:
    W& itself() { return static_cast<W&>(*this); }
    words words_;
};
