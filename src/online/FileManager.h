#pragma once
#include <string>

/// Text files in the player's persistent folder.
class FileManager {
public:
    /// Replaces the file; logs an error and answers false on failure.
    static bool WriteToFile(const std::string& fileName, const std::string& contents);
};
