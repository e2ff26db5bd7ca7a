/*
 * Reads, replaces, lists and locks files on Linux, and finds the folders for data and for what the
 * game saves. File errors are told by the result, such as an empty one, false or 0. Writing puts
 * the content into a neighbour whose name ends in .new and renames that over the old file, so a
 * reader finds the old content or the new, never half of it. Both folders are looked up on first
 * use and then kept until a setter changes them.
 */
#include "platform/storage/files.h"
#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fnmatch.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
namespace fs = std::filesystem;

/// A file of the system, closed when it goes.
class fileDescriptor {
public:
    // O_CLOEXEC keeps the descriptor from programs started by this one; an inherited copy would
    // hold a lock of lockFolder open.
    fileDescriptor(const std::string& path, int flags) : handle_(::open(path.c_str(), flags | O_CLOEXEC, 0644)) {}

    ~fileDescriptor() {
        if (handle_ >= 0) ::close(handle_);
    }

    fileDescriptor(const fileDescriptor&) = delete;

    operator int() const { return handle_; }

    // Forgets the handle first, so the destructor can't close a number that the system has given
    // to another file since.
    bool close() { return ::close(std::exchange(handle_, -1)) == 0; }

private:
    int handle_;
};

// An empty file gives an empty string, a missing or unreadable one gives no value. What was read
// before an error is dropped.
std::optional<std::string> readFile(const std::string& path) {
    if (!fileExists(path)) return {};  // a device that somebody's data names may never end
    const fileDescriptor in(path, O_RDONLY);
    if (in < 0) return {};
    std::string content;
    char chunk[65536];
    for (;;) {
        const ssize_t n = ::read(in, chunk, sizeof chunk);
        if (n < 0 && errno == EINTR) continue;
        if (n < 0) return {};
        if (n == 0) return content;
        content.append(chunk, static_cast<std::size_t>(n));
    }
}

static constexpr std::string_view temporaryExtension = ".new";  // ends the name of a file that is being written

static bool writeAll(int to, std::string_view content, bool syncs) {
    // write may take only a part, so the rest is offered again; a call interrupted by a signal is
    // repeated.
    while (!content.empty()) {
        const ssize_t n = ::write(to, content.data(), content.size());
        if (n < 0 && errno != EINTR) return false;
        if (n > 0) content.remove_prefix(static_cast<std::size_t>(n));
    }
    return !syncs || ::fsync(to) == 0;
}

static std::string folderOf(const std::string& path) { return fs::path(path).parent_path().string(); }

static void syncFolder(const std::string& folder) {
    if (const fileDescriptor d(folder.empty() ? "." : folder, O_RDONLY | O_DIRECTORY); d >= 0) ::fsync(d);
}

static bool replaceFile(const std::string& path, std::string_view content, bool syncs) {
    std::error_code failed;
    const std::string folder = folderOf(path);
    if (!folder.empty()) fs::create_directories(folder, failed);
    // In the same folder, hence on the same file system, without which rename could not replace
    // the old file in one step.
    const std::string temporaryPath = path + std::string(temporaryExtension);
    fileDescriptor out(temporaryPath, O_WRONLY | O_CREAT | O_TRUNC);
    if (out < 0) return false;
    const bool written = writeAll(out, content, syncs);
    // Closes before anything else is judged, as close may still report a failed write. After any
    // failure the old file stands untouched and the temporary one is removed.
    if (!out.close() || !written || ::rename(temporaryPath.c_str(), path.c_str()) != 0) {
        ::unlink(temporaryPath.c_str());
        return false;
    }
    // The content was synced before the rename; syncing the folder makes the new name itself last
    // through a power cut.
    if (syncs) syncFolder(folder);
    return true;
}

bool writeFileSafely(const std::string& path, std::string_view content) { return replaceFile(path, content, true); }

bool writeFileUnsynced(const std::string& path, std::string_view content) { return replaceFile(path, content, false); }

bool syncFile(const std::string& path) {
    const fileDescriptor file(path, O_RDONLY);
    // A missing file is no failure: its folder is still synced, so that a deletion lasts too.
    if (file < 0 && errno != ENOENT) return false;
    const bool isSynced = file < 0 || ::fsync(file) == 0;
    syncFolder(folderOf(path));
    return isSynced;
}

// Keeps earlier ones: a.json becomes a.json.damaged, then a.json.damaged2, a.json.damaged3.
// Returns the new path, or an empty text when the rename failed.
std::string setFileAside(const std::string& path) {
    std::error_code failed;
    std::string aside = path + ".damaged";
    for (int i = 2; fs::exists(aside, failed); ++i) aside = path + ".damaged" + std::to_string(i);
    fs::rename(path, aside, failed);
    return failed ? "" : aside;
}

bool fileExists(const std::string& path) {
    std::error_code failed;
    return fs::is_regular_file(path, failed);
}

bool copyFile(const std::string& from, const std::string& to) {
    const auto content = readFile(from);
    return content && writeFileSafely(to, *content);
}

std::uint64_t hashOf(std::string_view bytes, std::uint64_t seed) {
    // The result can be the seed for the next piece: hashing "ab" equals hashing "b" with the hash
    // of "a" as its seed. The cast gives bytes above 127 the same value whether char is signed or
    // not; overflow wraps.
    for (const char c : bytes) seed = (seed ^ static_cast<unsigned char>(c)) * 1099511628211u;
    return seed;
}

std::uintmax_t fileSize(const std::string& path) {
    std::error_code failed;
    const std::uintmax_t size = fs::file_size(path, failed);
    // An empty file and one that can't be measured both give 0.
    return failed ? 0 : size;
}

double creationTime(const std::string& path) {
    struct statx s;
    if (::statx(AT_FDCWD, path.c_str(), 0, STATX_BTIME | STATX_MTIME, &s) != 0) return 0;
    const auto& t = s.stx_mask & STATX_BTIME ? s.stx_btime : s.stx_mtime;  // some file systems do not remember the first
    return static_cast<double>(t.tv_sec) + t.tv_nsec * 1e-9;
}

std::shared_ptr<void> lockFolder(const std::string& path) {
    // the system lets go of it also when the program is killed
    const auto folder = std::make_shared<fileDescriptor>(path, O_RDONLY | O_DIRECTORY);
    // Tries up to 200 times, 10 ms apart, so it waits about 2 seconds for another holder; any
    // other error ends the wait at once. An obtained lock lasts until the last copy of the
    // returned pointer is gone.
    for (int i = 0; i < 200 && ::flock(*folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; ++i) ::usleep(10'000);
    return folder;
}

bool deleteFile(const std::string& path) { return ::unlink(path.c_str()) == 0 || errno == ENOENT; }

// The iterator decides whether subfolders are entered. Names are relative to the folder and
// sorted, as the system lists them in no fixed order. Unfinished .new files are left out, and an
// error ends the walk with the names found so far.
template <class iterator>
static std::vector<std::string> listFiles(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code failed;
    for (iterator i(folder, failed), end; !failed && i != end; i.increment(failed))
        if (std::error_code ignored; i->is_regular_file(ignored) && i->path().extension() != temporaryExtension)
            names.push_back(i->path().lexically_relative(folder).generic_string());
    std::sort(names.begin(), names.end());
    return names;
}

std::vector<std::string> filesIn(const std::string& folder) { return listFiles<fs::directory_iterator>(folder); }

std::vector<std::string> filesIn(const std::string& folder, const std::string& pattern) {
    auto names = filesIn(folder);
    std::erase_if(names, [&](const std::string& n) { return ::fnmatch(pattern.c_str(), n.c_str(), FNM_NOESCAPE) != 0; });
    return names;
}

std::vector<std::string> stemsIn(const std::string& folder) {
    auto names = filesIn(folder);
    // Without a dot rfind gives npos and the name stays whole. "a.tar.gz" becomes "a.tar"; files
    // that differ only in their extension give the same stem twice.
    for (std::string& n : names) n.resize(std::min(n.size(), n.rfind('.')));
    return names;
}

std::vector<std::string> filesBelow(const std::string& folder) { return listFiles<fs::recursive_directory_iterator>(folder); }

static std::string environmentVariable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// The data lies where the game is started, or above the program: a build folder, an installation.
static std::string findDataFolder() {
    if (const std::string configured = environmentVariable("ANTIPODE_DATA"); !configured.empty()) return configured;
    std::error_code failed;
    const auto hasGameData = [&](const fs::path& folder) { return fs::exists(folder / "game.json", failed); };
    if (hasGameData("data")) return "data";
    // For /opt/game/bin/run it tries data below run, bin, game and opt, in this order, and stops
    // at the root. If the link can't be read, the path is empty and the loop doesn't run.
    for (fs::path up = fs::read_symlink("/proc/self/exe", failed); up.has_relative_path(); up = up.parent_path())
        if (hasGameData(up / "data")) return (up / "data").string();
    return "data";
}

static std::string& currentDataFolder() {
    static std::string folder = findDataFolder();
    return folder;
}

std::string dataFolder() { return currentDataFolder(); }

void setDataFolder(const std::string& f) { currentDataFolder() = f; }

static std::string findPersistentFolder() {
    if (const std::string configured = environmentVariable("ANTIPODE_SAVES"); !configured.empty()) return configured;
    // A relative XDG_DATA_HOME is passed over, as it would change its meaning with the working
    // folder.
    if (const std::string dataHome = environmentVariable("XDG_DATA_HOME"); dataHome.starts_with("/")) return dataHome + "/antipode";
    if (const std::string home = environmentVariable("HOME"); !home.empty()) return home + "/.local/share/antipode";
    return "saves";
}

static std::string& currentPersistentFolder() {
    static std::string folder = findPersistentFolder();
    return folder;
}

std::string persistentFolder() { return currentPersistentFolder(); }

void setPersistentFolder(const std::string& f) { currentPersistentFolder() = f; }
