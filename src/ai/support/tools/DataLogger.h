#pragma once
#include "platform/scene/component.h"
#include <future>

namespace PlixModules::PlixUtilities {

/// Collects lines of text and writes all of them to a file every few seconds, in the background.
class DataLogger : public component {
public:
    bool logFrames = false, logFixedFrames = false, logTime = false;  ///< What stands before each line.
    bool clearOnStart = false;                                        ///< Empties the file at the beginning.
    int saveRate = 3;                                                 ///< Seconds between two saves, at least.
    std::string outputFilePath;                                       ///< Counts from the folder of the player's own files.

    /// To the latest one; without any it is lost.
    static void Log(const std::string& text) {
        if (instance) instance->AddData(text);
    }

    void AddData(const std::string& text);

private:
    void created() override;
    void frame() override;

    void step() override { ++fixedFrames; }

    void switchedOff() override;
    void saveInBackground();
    bool isStillSaving();  // false: its result is handled
    void finishSave();
    static inline ref<DataLogger> instance;
    std::string dataToWrite;
    bool isDirty = false;
    int frames = 0, fixedFrames = 0;
    double time = 0, lastTimeCall = 0;
    std::future<bool> pendingSave;
};

}
