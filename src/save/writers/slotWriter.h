#pragma once
#include "blocks/slotRecords.h"
#include "save/writers/componentWriter.h"

/// A writer with a file of its own that holds records of this kind, as `slotRecords` describes it.
template <auto playerRecords>
class slotWriter : public componentWriter {
public:
    void copySlot(int fromSlot, int toSlot, const std::string& currentSaveDataPath) override {
        openRecords(currentSaveDataPath).copySlot(fromSlot, toSlot);
    }

protected:
    static auto openRecords(const std::string& path) { return slotRecords(path, playerRecords); }
};

/// One that keeps a list of things for each player: the member `list` of his record. W is the derived writer.
template <class W, auto playerRecords, auto list>
class listWriter : public slotWriter<playerRecords> {
protected:
    /// In reports. Some tell no amount.
    struct labels {
        std::string subject, savedAmount, loadedSubject, loadedAmount;
    };

    explicit listWriter(labels w) : labels_(std::move(w)) {}

    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override {
        const writerLog report(showDebugInfo);
        report.printHeading("Saving " + labels_.subject);
        const auto saved = derived().getPersistanceList(playerID, showDebugInfo);
        auto file = this->openRecords(currentSaveDataPath);
        if (!labels_.savedAmount.empty())
            report.printSaveSummary(labels_.savedAmount, ((*saved).*list).size(), saveNumber, bool(file.findSlot(saveNumber)),
                    bool(file.find(saveNumber, playerID)), playerID);
        file.store(saveNumber, saved);
    }

    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override {
        const writerLog report(showDebugInfo);
        report.printHeading("Loading " + labels_.subject);
        const auto saved = this->openRecords(currentSaveDataPath).find(saveNumberToLoad, playerID);
        wasRecordFound = bool(saved);
        auto& loadedList = derived().persistanceInfoList;
        loadedList = saved ? (*saved).*list : std::decay_t<decltype(loadedList)>();
        report.printLoadSummary(labels_.loadedSubject + " Loaded in Save Number ", saveNumberToLoad, labels_.loadedAmount,
                loadedList.size());
        derived().loadInfoOnMainComponent();
    }

    bool wasRecordFound = false;  // he was saved in that slot, perhaps without any

private:
    W& derived() { return static_cast<W&>(*this); }

    labels labels_;
};
