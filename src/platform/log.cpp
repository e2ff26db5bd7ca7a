/*
 * Builds one record for each message, prints it if the console is on, and hands it to the
 * registered listeners. Only the console gets the cleaned text; listeners get it as it was logged.
 * The listeners and the context's prefix are shared by the whole program.
 */
#include "platform/log.h"
#include <algorithm>
#include <cctype>
#include <cstdio>

// never destroyed
static std::vector<logListener*>& listeners() {
    // A listener that is itself static may unregister while the program ends, when a plain static
    // vector could already be gone.
    static auto& l = *new std::vector<logListener*>;
    return l;
}

static std::string& contextPrefix() {
    static auto& prefix = *new std::string;
    return prefix;
}

static bool printsToConsole = true;

/// A text may come from anywhere, and a terminal obeys what it is told: no
/// commands get there, and a further line cannot pass for another message.
static std::string printable(const std::string& text) {
    std::string shown;
    unsigned char before = 0;
    for (const unsigned char c : text) {
        // UTF-8 writes the control characters 0x80 to 0x9f as 0xc2 and that byte: of c2 9b the
        // second becomes '?'.
        const bool isControl = std::iscntrl(c) || (before == 0xc2 && c < 0xa0);  // some have two bytes
        if (c == '\n') shown += "\n    ";
        else shown += isControl && c != '\t' ? '?' : static_cast<char>(c);
        before = c;
    }
    return shown;
}

static void logText(severity level, std::string text, const objectBase* source) {
    static bool isNotifying = false;
    const logLine line{level, std::move(text), source ? contextPrefix() + source->label() : ""};
    if (printsToConsole) {
        const char* prefix = level == severity::error ? "error: " : level == severity::warning ? "warning: " : "";
        std::fprintf(level == severity::information ? stdout : stderr, "%s%s%s%s\n", prefix, printable(line.source).c_str(),
                line.source.empty() ? "" : ": ", printable(line.text).c_str());
    }
    if (isNotifying) return;  // a listener logs: it would hear itself
    isNotifying = true;
    // The copy keeps the loop valid when a listener created during a call makes the vector grow;
    // the new one hears from the next line on.
    for (logListener* l : std::vector(listeners())) l->onLogLine(line);
    isNotifying = false;
}

void logInformation(std::string text, const objectBase* source) { logText(severity::information, std::move(text), source); }

void logWarning(std::string text, const objectBase* source) { logText(severity::warning, std::move(text), source); }

void logError(std::string text, const objectBase* source) { logText(severity::error, std::move(text), source); }

void logException(const objectBase* source) {
    try {
        // Throws the current exception again to learn its type. With none being handled, this ends
        // the program.
        throw;
    } catch (const std::exception& e) { logError(e.what(), source); } catch (...) {
        logError("an unknown exception", source);
    }
}

void setConsoleLogging(bool state) { printsToConsole = state; }

// A nested context replaces the outer prefix instead of adding to it, and its end puts the outer
// one back, so contexts must end in reverse order.
logContext::logContext(std::string name) : previousPrefix_(std::exchange(contextPrefix(), std::move(name) + ": ")) {}

logContext::~logContext() { contextPrefix() = std::move(previousPrefix_); }

logListener::logListener() { listeners().push_back(this); }

logListener::~logListener() { std::erase(listeners(), this); }
