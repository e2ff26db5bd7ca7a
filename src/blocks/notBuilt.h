#pragma once
#include "platform/log.h"
#include <set>

/// What is called although nobody has built it yet says so once.
inline void notBuilt(const char* what) {
    static std::set<std::string> said;
    if (said.insert(what).second) logInformation(std::string("not built yet: ") + what);
}
