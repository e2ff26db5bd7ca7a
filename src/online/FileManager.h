#pragma once
#include <string>

/// Text files in the player's persistent folder.
class FileManager {
public:
    static bool WriteToFile(const std::string& fileName, const std::string& contents);     ///< The whole file anew; false, after an error, when that failed.
};
