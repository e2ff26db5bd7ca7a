#pragma once
#include "platform/storage/files.h"
#include <future>
#include <map>

/// The files of a saved game, which change together or not at all: whoever is killed on the way finds the old game or the
/// new one. Changes are remembered until `commit` writes them.
class saveFolder {
public:
    explicit saveFolder(std::string path) : path_(std::move(path)) {}  ///< Ends with "/".

    static saveFolder& of(const std::string& path);  ///< The game's own, for all who write there.

    /// While the returned lock lives, other windows wait before they save. A second call shares it.
    std::shared_ptr<void> lock();
    /// The newest content, written yet or not; empty when there is no such file.
    std::optional<std::string> read(const std::string& name);
    void put(const std::string& name, std::string content);
    void remove(const std::string& name);
    /// False: the disk refuses, and no file has changed. The changes are forgotten then, or kept for this run. Not
    /// to wait for the disk keeps the game smooth; all is saved then, too, unless the power fails at once.
    bool commit(bool keepsChangesOnFailure = false, bool waitsForDisk = true);

    /// Until the applied journal is deleted.
    void waitForJournalDeletion() {
        if (journalDeletion_.valid()) journalDeletion_.wait();
    }

    /// A damaged file is kept under another name. The player should hear of it.
    void setAside(const std::string& name, const std::string& fault);

    std::vector<std::string> takeDamagedFiles() { return std::exchange(damagedFiles_, {}); }  ///< All since somebody last asked.

private:
    using fileContents = std::map<std::string, std::optional<std::string>>;  // none: the file is deleted
    void replayJournal();
    void detectOutsideWrites();
    bool applyJournal();
    static std::string serialized(const fileContents&);
    static std::optional<fileContents> parsed(std::string_view);

    std::string path_;
    fileContents uncommitted_;       // since the last commit
    fileContents unapplied_;         // committed, and not in their places: these had no room, or the disk refused all
    fileContents diskAfterFailure_;  // what lies on the disk since it has refused these
    std::vector<std::string> damagedFiles_;
    bool isJournalReplayed_ = false;
    std::weak_ptr<void> lock_;
    std::future<void> journalDeletion_;
};

/// A file of the game by its whole path.
class savedFile {
public:
    explicit savedFile(const std::string& path)
        : folder_(saveFolder::of(path.substr(0, path.rfind('/') + 1))),
          name_(path.substr(path.rfind('/') + 1)) {}

    std::optional<std::string> read() const { return folder_.read(name_); }

    void put(std::string content) const { folder_.put(name_, std::move(content)); }

    void setAside(const std::string& fault) const { folder_.setAside(name_, fault); }

private:
    saveFolder& folder_;
    std::string name_;
};
