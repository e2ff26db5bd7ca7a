#pragma once
#include "platform/scene/asset.h"

namespace PlixModules::PlixUtilities::FilesManagement {

/// What is to be copied where, as a file.
class FoldersCopyConfig : public asset {
public:
    std::vector<std::string> files, targetPaths;
    std::string matchPattern = "*.*";  ///< That is any file.
    /// Whose names contain one of these stay behind.
    std::vector<std::string> fileExcludes = {".meta"}, folderExcludes = {"test", "tests"};
    bool putAssembliesIntoOwnFolders = false;
};

class FileOperations {
public:
    static bool FileCompare(const std::string& path, const std::string& otherPath);  ///< Whether both hold the same.
    static void CopyFile(const std::string& from, const std::string& to);            ///< Unless they hold the same already.
    static void CopyFolderContents(const std::string& source, const std::string& target, bool recursive,
            const std::string& matchPattern = "*.*", const std::vector<std::string>& fileExcludes = {},
            const std::vector<std::string>& folderExcludes = {});
    /// A folder is never copied into itself. What cannot be copied is logged, and the rest goes on.
    static void CopyAll(const std::string& source, const std::string& target, bool recursive, const std::string& matchPattern,
            const std::vector<std::string>& fileExcludes, const std::vector<std::string>& folderExcludes);
};

}
