#pragma once
#include "platform/scene/ref.h"
#include <chrono>
#include <map>
#include <vector>

namespace PlixModules::PlixUtilities {

enum class PlixLoggerLogLevel { Info, Log, Warning, Error };

class stopwatch {
public:
    int milliseconds() const {
        return static_cast<int>(std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - startTime)
                                        .count());
    }

private:
    std::chrono::steady_clock::time_point startTime = std::chrono::steady_clock::now();
};

/// Logs under its own name, and only what is important enough. A component has one as a setting.
struct PlixLogger {
    static inline bool globalDebugMode = true;  ///< Off: no logger prints anything.
    bool debugMode = true;
    PlixLoggerLogLevel logLevel = PlixLoggerLogLevel::Warning;  ///< The least that is printed.
    std::vector<std::string> logGroups;                         ///< What belongs to a group is printed only if the group stands here.
    std::string name = "PlixLogger";

    PlixLogger() = default;

    PlixLogger(const std::string& loggerName, PlixLoggerLogLevel level) : logLevel(level) {
        if (!loggerName.empty()) name = loggerName;
    }

    const std::string& Name() const { return name; }

    void Log(const std::string& message, const objectBase* context, PlixLoggerLogLevel, const std::string& group = "") const;

    void LogInfo(const std::string& message, const objectBase* context = nullptr, const std::string& group = "") const {
        Log(message, context, PlixLoggerLogLevel::Info, group);
    }

    void Log(const std::string& message, const objectBase* context = nullptr, const std::string& group = "") const {
        Log(message, context, PlixLoggerLogLevel::Log, group);
    }

    void LogWarning(const std::string& message, const objectBase* context = nullptr, const std::string& group = "") const {
        Log(message, context, PlixLoggerLogLevel::Warning, group);
    }

    void LogError(const std::string& message, const objectBase* context = nullptr, const std::string& group = "") const {
        Log(message, context, PlixLoggerLogLevel::Error, group);
    }

    bool IsLogGroupDisabled(const std::string& group) const;

    /// Logs how long something takes. Started again under the same name, it ends the running one first.
    void StartMeasure(const std::string& message, const objectBase* context, PlixLoggerLogLevel, const std::string& group,
            const std::string& measureName, bool logAtStart);
    void StopMeasure(const std::string& measureName);

private:
    struct MeasureLog {
        stopwatch sw;
        std::string tsMsg;
        ref<objectBase> tsContext;
        PlixLoggerLogLevel tsLogLevel;
        std::string tslogGroup;
    };

    std::map<std::string, MeasureLog> measureLogs;
};

}
