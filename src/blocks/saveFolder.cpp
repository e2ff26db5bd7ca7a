#include "blocks/saveFolder.h"
#include <charconv>
#include <filesystem>

// A journal, or write-ahead log: all changes are written to one file first. Once that is on the disk the game is saved: if it is
// killed then, the next run applies the journal.
static const std::string journal = "Unfinished Save";
static constexpr std::string_view header = "changes of a saved game\n", footer = "end ";

saveFolder& saveFolder::of(const std::string& path) {
    static std::map<std::string, std::unique_ptr<saveFolder>> all;
    auto& folder = all[path];
    if (!folder) folder = std::make_unique<saveFolder>(path);
    return *folder;
}

std::shared_ptr<void> saveFolder::lock() {
    auto guard = lock_.lock();
    if (guard) return guard;
    lock_ = guard = lockFolder(path_);
    waitForJournalDeletion();
    isJournalReplayed_ = !diskAfterFailure_.empty();  // another window may have left a journal
    return guard;
}

std::optional<std::string> saveFolder::read(const std::string& name) {
    detectOutsideWrites();
    replayJournal();
    for (const fileContents* changes : {&uncommitted_, &unapplied_})
        if (const auto change = changes->find(name); change != changes->end()) return change->second;
    auto content = readFile(path_ + name);
    if (!content && fileExists(path_ + name)) setAside(name, "it cannot be read");  // or the next save would overwrite it
    return content;
}

void saveFolder::put(const std::string& name, std::string content) {
    if (read(name) != content) uncommitted_[name] = std::move(content);
}

void saveFolder::remove(const std::string& name) {
    if (read(name)) uncommitted_[name] = std::nullopt;
}

bool saveFolder::commit(bool keepsChangesOnFailure, bool waitsForDisk) {
    replayJournal();
    waitForJournalDeletion();
    if (uncommitted_.empty()) return true;
    fileContents all = unapplied_;
    for (auto& [name, content] : uncommitted_) all[name] = std::move(content);
    uncommitted_.clear();
    const bool isSaved = (waitsForDisk ? writeFileSafely : writeFileUnsynced)(path_ + journal, serialized(all));
    if (isSaved || keepsChangesOnFailure) {
        unapplied_ = std::move(all);
        diskAfterFailure_ =
                isSaved ? fileContents() : fileContents{{journal, readFile(path_ + journal)}};  // another window's changes may be in it
        if (!isSaved)
            for (const auto& [name, content] : unapplied_) diskAfterFailure_[name] = readFile(path_ + name);
    }
    if (isSaved && !applyJournal()) logWarning("the disk has no room for all files of a saved game: they wait in \"" + journal + "\"");
    return isSaved;
}

/// Changes that the disk has no room for stay in the journal, and go into the next one, too. If there are none, it is deleted in the
/// background, once all files are safely on the disk.
bool saveFolder::applyJournal() {
    std::vector<std::string> appliedPaths;
    std::erase_if(unapplied_, [&](const auto& change) {
        const auto& [name, content] = change;
        const bool isApplied = content ? writeFileUnsynced(path_ + name, *content) : deleteFile(path_ + name);
        if (isApplied) appliedPaths.push_back(path_ + name);
        return isApplied;
    });
    if (!unapplied_.empty()) return false;
    const auto journalWriteTime = [journalPath = path_ + journal] {
        std::error_code none;
        return std::filesystem::last_write_time(journalPath, none);
    };
    journalDeletion_ = std::async(std::launch::async,
            [appliedPaths, journalPath = path_ + journal, journalWriteTime, expectedWriteTime = journalWriteTime()] {
                const bool isDone = syncFile(journalPath) && std::all_of(appliedPaths.begin(), appliedPaths.end(), syncFile);
                if (isDone && journalWriteTime() == expectedWriteTime) deleteFile(journalPath);  // else it is another window's by now
            });
    return true;
}

/// Once another window has saved there, forgets the changes that only this run knows: they would overwrite its game.
void saveFolder::detectOutsideWrites() {
    const auto isOverwritten = [this](const auto& snapshot) {
        const auto content = readFile(path_ + snapshot.first);
        return content != snapshot.second && (content || snapshot.first != journal);  // the journal is deleted once it is applied
    };
    if (std::ranges::any_of(diskAfterFailure_, isOverwritten)) diskAfterFailure_.clear(), isJournalReplayed_ = false;
}

void saveFolder::replayJournal() {
    if (isJournalReplayed_) return;
    const auto guard = lock();  // another window finishes first
    isJournalReplayed_ = true;
    unapplied_.clear();
    const auto content = read(journal);
    if (!content) return;
    if (auto changes = parsed(*content)) {
        unapplied_ = std::move(*changes);
        applyJournal();
    } else setAside(journal, "it is no list of changes");
}

void saveFolder::setAside(const std::string& name, const std::string& fault) {
    uncommitted_.erase(name);
    unapplied_.erase(name);
    const std::string aside = setFileAside(path_ + name);
    logWarning("\"" + name + "\" is damaged: " + fault + (aside.empty() ? "" : ". It is kept as " + aside));
    damagedFiles_.push_back(name);
}

// "put 12 Save State 3-01.txt", the twelve bytes, a line's end; or "remove Save State 3-01_0.png". Last of all a checksum.

std::string saveFolder::serialized(const fileContents& changes) {
    std::string all(header);
    for (const auto& [name, content] : changes) {
        if (content)
            all.append("put ").append(std::to_string(content->size())).append(" ").append(name).append("\n").append(*content).append("\n");
        else all.append("remove ").append(name).append("\n");
    }
    return all.append(footer).append(std::to_string(hashOf({all.data(), all.size() - footer.size()})));
}

/// Somebody else may have written it: it names files of this folder and nothing else.
static bool isPlainName(std::string_view name) {
    const bool isReserved = name == "." || name == ".." || name == journal;
    return !name.empty() && !isReserved && name.find_first_of(std::string_view("/\0", 2)) == name.npos;
}

std::optional<saveFolder::fileContents> saveFolder::parsed(std::string_view all) {
    const std::size_t footerStart = all.rfind(footer);
    if (!all.starts_with(header) || footerStart == all.npos
            || all.substr(footerStart + footer.size()) != std::to_string(hashOf(all.substr(0, footerStart))))
        return {};
    fileContents changes;
    std::string_view rest = all.substr(header.size(), footerStart - header.size());
    const auto take = [&rest](std::size_t length) { return std::exchange(rest, rest.substr(length)).substr(0, length); };
    while (!rest.empty()) {
        const std::size_t end = rest.find('\n');
        if (end == rest.npos) return {};
        std::string_view line = take(end + 1);
        line.remove_suffix(1);
        std::optional<std::string> content;
        if (line.starts_with("put ")) {
            std::size_t length = 0;
            const auto [stop, fault] = std::from_chars(line.data() + 4, line.data() + line.size(), length);
            if (fault != std::errc() || stop == line.data() + line.size() || *stop != ' ' || length >= rest.size()) return {};
            line.remove_prefix(static_cast<std::size_t>(stop - line.data()) + 1);
            content = take(length);
            take(1);
        } else if (line.starts_with("remove ")) line.remove_prefix(7);
        else return {};
        if (!isPlainName(line)) return {};
        changes[std::string(line)] = std::move(content);
    }
    return changes;
}
