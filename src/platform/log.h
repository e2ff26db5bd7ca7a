#pragma once
#include "platform/scene/ref.h"
#include <vector>

enum class severity { information, warning, error };

struct logLine {
    severity level = severity::information;
    std::string text;
    std::string source;  ///< Who said it: "doorSystem on hall/gate", or empty.
};

// Lines go to the console and to whoever listens. They never stop the caller.
void logInformation(std::string text, const objectBase* source = nullptr);
void logWarning(std::string text, const objectBase* source = nullptr);
void logError(std::string text, const objectBase* source = nullptr);
void logException(const objectBase* source = nullptr);  ///< Inside a catch: what was thrown.

/// Hears every line while it lives; tests capture the log with it. A line logged by a listener is not heard again.
class logListener {
public:
    logListener();
    virtual ~logListener();
    logListener(const logListener&) = delete;
    virtual void onLogLine(const logLine&) = 0;
};

/// While one lives, messages also name the file that is being read: "hall.json: doorSystem on hall/gate".
class logContext {
public:
    explicit logContext(std::string name);
    ~logContext();
    logContext(const logContext&) = delete;

private:
    std::string previousPrefix_;
};

void setConsoleLogging(bool);  ///< Whether lines go to the console; they do at first.
