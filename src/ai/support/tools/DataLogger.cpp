#include "ai/support/tools/DataLogger.h"
#include "platform/storage/files.h"

namespace PlixModules::PlixUtilities {

static std::string placeOf(const std::string& path) { return path.starts_with('/') ? path : persistentFolder() + "/" + path; }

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
    if (time - lastTimeCall < saveRate || isSaving() || !isDirty) return;
    lastTimeCall = time;
    saveInBackground();
}
void DataLogger::saveInBackground() {
    isDirty = false;
    save = std::async(std::launch::async, [to = placeOf(outputFilePath), all = dataToWrite] { return writeFileSafely(to, all); });
}
bool DataLogger::isSaving() {
    if (save.valid() && save.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return true;
    takeOutcome();
    return false;
}
void DataLogger::takeOutcome() {
    if (!save.valid() || save.get()) return;
    isDirty = true;                            // the next save tries again
    logWarning("could not write " + placeOf(outputFilePath), this);
}
void DataLogger::switchedOff() {
    takeOutcome();
    if (isDirty && writeFileSafely(placeOf(outputFilePath), dataToWrite)) isDirty = false;
}

}
