#include "ai/support/tools/DataLogger.h"
#include "platform/storage/files.h"

namespace PlixModules::PlixUtilities {

static std::string absolutePath(const std::string& path) { return path.starts_with('/') ? path : persistentFolder() + "/" + path; }

void DataLogger::created() {
    instance = this;
    if (clearOnStart) saveInBackground();
}

void DataLogger::AddData(const std::string& text) {
    if (logFrames) dataToWrite += "f" + toText(frames) + "; ";
    if (logFixedFrames) dataToWrite += "ff" + toText(fixedFrames) + "; ";
    if (logTime) dataToWrite += "t" + toText(static_cast<float>(time)) + "; ";
    dataToWrite += text + "\n";
    isDirty = true;
}

void DataLogger::frame() {
    ++frames;
    time = gameTime().time;
    if (time - lastTimeCall < saveRate || isStillSaving() || !isDirty) return;
    lastTimeCall = time;
    saveInBackground();
}

void DataLogger::saveInBackground() {
    isDirty = false;
    pendingSave =
            std::async(std::launch::async, [to = absolutePath(outputFilePath), all = dataToWrite] { return writeFileSafely(to, all); });
}

bool DataLogger::isStillSaving() {
    if (pendingSave.valid() && pendingSave.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return true;
    finishSave();
    return false;
}

void DataLogger::finishSave() {
    if (!pendingSave.valid() || pendingSave.get()) return;
    isDirty = true;  // the next save tries again
    logWarning("could not write " + absolutePath(outputFilePath), this);
}

void DataLogger::switchedOff() {
    finishSave();
    if (isDirty && writeFileSafely(absolutePath(outputFilePath), dataToWrite)) isDirty = false;
}

}
