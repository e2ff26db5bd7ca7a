#pragma once
#include <string>

/// The list of all that the platform measures.
class GetAvailableProfilerStats {
public:
    struct StatInfo {
        std::string category, name, unit;
    };

    static void EnumerateProfilerStats();  ///< Into AvailableStats.txt and the log.
};
