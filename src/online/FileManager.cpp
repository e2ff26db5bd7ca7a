#include "online/FileManager.h"
#include "platform/storage/files.h"
#include <cerrno>
#include <cstring>

bool FileManager::WriteToFile(const std::string& fileName, const std::string& contents) {
    const std::string path = persistentFolder() + "/" + fileName;
    errno = 0;
    if (writeFileSafely(path, contents)) return true;
    logError("Failed to write to " + path + " with exception " + (errno ? std::strerror(errno) : "it could not be written"));
    return false;
}
