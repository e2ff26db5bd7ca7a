#include "platform/log.h"
#include <algorithm>
#include <cstdio>

static std::vector<logListener*>& listeners() { static auto& l = *new std::vector<logListener*>; return l; }  // never destroyed
static std::string& fileInHand() { static auto& f = *new std::string; return f; }
static bool printing = true;

static void logText(severity level, std::string text, const entity* who) {
    static bool speaking = false;
    const logLine line{level, std::move(text), who ? fileInHand() + who->label() : ""};
    if (printing) {
        const char* mark = level == severity::error ? "error: " : level == severity::warning ? "warning: " : "";
        std::fprintf(level == severity::information ? stdout : stderr, "%s%s%s%s\n", mark, line.context.c_str(), line.context.empty() ? "" : ": ", line.text.c_str());
    }
    if (speaking) return;  // a listener logs: it would hear itself
    speaking = true;
    for (logListener* l : std::vector(listeners())) l->heard(line);
    speaking = false;
}
void logInformation(std::string text, const entity* who) { logText(severity::information, std::move(text), who); }
void logWarning(std::string text, const entity* who) { logText(severity::warning, std::move(text), who); }
void logError(std::string text, const entity* who) { logText(severity::error, std::move(text), who); }
void logException(const entity* who) {
    try { throw; } catch (const std::exception& e) { logError(e.what(), who); } catch (...) { logError("an unknown exception", who); }
}
void printLog(bool state) { printing = state; }

logFile::logFile(std::string name) : before_(std::exchange(fileInHand(), std::move(name) + ": ")) {}
logFile::~logFile() { fileInHand() = std::move(before_); }

logListener::logListener() { listeners().push_back(this); }
logListener::~logListener() { std::erase(listeners(), this); }
