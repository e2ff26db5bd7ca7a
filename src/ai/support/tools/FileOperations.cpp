/*
 * Copies single files and whole folder trees, leaving alone those files whose copy already holds
 * the same bytes. A folder's files go first, one by one, through the comparing copy; then the same
 * routine calls itself for each subfolder. A file that fails throws inside the single copy and is
 * caught and logged in the folder loop, so the others still get their turn.
 */
#include "ai/support/tools/FileOperations.h"
#include "platform/storage/files.h"
#include <filesystem>

namespace PlixModules::PlixUtilities::FilesManagement {

bool FileOperations::FileCompare(const std::string& path, const std::string& otherPath) {
    // The same path is equal without a look at the disk, even if no file is there.
    if (path == otherPath) return true;
    // Different sizes settle it before either file is read whole.
    if (fileSize(path) != fileSize(otherPath)) return false;
    const auto one = readFile(path), other = readFile(otherPath);
    // Two files that cannot be read count as different, so `CopyFile` then tries to copy and
    // reports the failure.
    return one && other && *one == *other;
}

void FileOperations::CopyFile(const std::string& from, const std::string& to) {
    if (fileExists(to) && FileCompare(from, to)) return;
    if (!copyFile(from, to)) throw std::runtime_error("could not copy " + from + " to " + to);
    logInformation("Copying ''" + from + "'' to ''" + to + "''");
}

static bool containsAny(const std::string& name, const std::vector<std::string>& parts) {
    // Any part of the name will do, in the same case: "test" also keeps "latest" behind. An empty
    // part would match every name.
    return std::any_of(parts.begin(), parts.end(), [&](const std::string& part) { return name.find(part) != name.npos; });
}

static bool isSameOrBelow(const std::string& folder, const std::string& above) {
    // The added "" ends both paths with a separator, so that "/a/bc/" does not pass for something
    // below "/a/b/". The weakly canonical form also resolves ".." and links where the end of the
    // path does not exist yet.
    const auto inner = std::filesystem::weakly_canonical(folder) / "", outer = std::filesystem::weakly_canonical(above) / "";
    return inner.string().starts_with(outer.string());
}

void FileOperations::CopyFolderContents(const std::string& source, const std::string& target, bool recursive,
        const std::string& matchPattern, const std::vector<std::string>& fileExcludes, const std::vector<std::string>& folderExcludes) {
    CopyAll(source, target, recursive, matchPattern, fileExcludes, folderExcludes);
}

void FileOperations::CopyAll(const std::string& source, const std::string& target, bool recursive, const std::string& matchPattern,
        const std::vector<std::string>& fileExcludes, const std::vector<std::string>& folderExcludes) {
    // Copying a into its own subfolder a/b would otherwise meet b again at each level and never
    // end.
    if (isSameOrBelow(target, source)) return logError("a folder cannot be copied into itself: " + source + " to " + target);
    for (const std::string& name : filesIn(source, matchPattern == "*.*" ? "*" : matchPattern))
        if (!containsAny(name, fileExcludes)) try {
                CopyFile(source + "/" + name, target + "/" + name);
            } catch (...) { logException(); }
    if (!recursive) return;
    std::vector<std::string> folders;
    // With an error code, a source that cannot be opened gives an empty listing instead of an
    // exception.
    std::error_code ignoredError;
    for (const auto& entry : std::filesystem::directory_iterator(source, ignoredError))
        if (entry.is_directory()) folders.push_back(entry.path().filename().string());
    // The order of a directory listing is unspecified; sorting makes each run go the same way.
    std::sort(folders.begin(), folders.end());
    for (const std::string& name : folders) {
        if (containsAny(name, folderExcludes)) continue;
        // The folder is made before its contents are copied, and even if no file in it matches, as
        // the pattern applies to files only.
        std::filesystem::create_directories(target + "/" + name, ignoredError);
        CopyAll(source + "/" + name, target + "/" + name, true, matchPattern, fileExcludes, folderExcludes);
    }
}

}
