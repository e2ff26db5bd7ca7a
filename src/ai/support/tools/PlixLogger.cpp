/*
 * Filters messages by switches, level and group, puts the logger's name in front and passes them
 * to the platform's log. Time measurements are kept by name between start and stop, and their
 * result goes through the same filter.
 */
#include "ai/support/tools/PlixLogger.h"

namespace PlixModules::PlixUtilities {

// A message without a group is never held back here; one with a group needs it listed, so an empty
// list silences all groups.
bool PlixLogger::IsLogGroupDisabled(const std::string& group) const { return !group.empty() && !contains(logGroups, group); }

void PlixLogger::Log(const std::string& message, const objectBase* context, PlixLoggerLogLevel level, const std::string& group) const {
    // Levels compare in the order of the enum: at Warning, Info and Log are dropped while Warning
    // and Error pass.
    if (!globalDebugMode || !debugMode || level < logLevel || IsLogGroupDisabled(group)) return;
    const std::string line = name + ": " + message;
    switch (level) {
    case PlixLoggerLogLevel::Info:
    case PlixLoggerLogLevel::Log: return logInformation(line, context);
    case PlixLoggerLogLevel::Warning: return logWarning(line, context);
    case PlixLoggerLogLevel::Error: return logError(line, context);
    }
    // Each named level has returned by now; only a number cast to the enum from outside its range
    // gets here.
    throw std::out_of_range("_logLevel");
}

void PlixLogger::StartMeasure(const std::string& message, const objectBase* context, PlixLoggerLogLevel level, const std::string& group,
        const std::string& measureName, bool logAtStart) {
    StopMeasure(measureName);
    if (logAtStart) Log(message + "...", context, level, group);
    // The empty braces start a new stopwatch at this point, so the time for writing the start
    // message is not counted.
    measureLogs[measureName] = {{}, message, const_cast<objectBase*>(context), level, group};
}

void PlixLogger::StopMeasure(const std::string& measureName) {
    const auto at = measureLogs.find(measureName);
    if (at == measureLogs.end()) return;
    // Copied because erasing destroys the entry. The copy keeps the start time, so the measurement
    // runs on correctly.
    const MeasureLog finishedLog = at->second;
    measureLogs.erase(at);
    Log(finishedLog.tsMsg + " done: " + toText(finishedLog.sw.milliseconds()) + "ms", finishedLog.tsContext.get(), finishedLog.tsLogLevel,
            finishedLog.tslogGroup);
}

}
