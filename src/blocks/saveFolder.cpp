#include "blocks/saveFolder.h"
#include <charconv>
#include <filesystem>

// A journal, or write-ahead log: all changes stand in one file first. Once that is on the disk the game is saved: what is killed
// then, the next run brings to its places.
static const std::string unfinished = "Unfinished Save";
static constexpr std::string_view opening = "changes of a saved game\n", ending = "end ";

saveFolder& saveFolder::of(const std::string& path) {
    static std::map<std::string, std::unique_ptr<saveFolder>> all;
    auto& its = all[path];
    if (!its) its = std::make_unique<saveFolder>(path);
    return *its;
}

std::shared_ptr<void> saveFolder::hold() {
    auto its = held_.lock();
    if (its) return its;
    held_ = its = lockFolder(path_);
    settle();
    lastIsFinished_ = !below_.empty();         // another window may have left some that had no room
    return its;
}
std::optional<std::string> saveFolder::read(const std::string& name) {
    giveWay();
    finishLast();
    for (const contents* changes : {&waiting_, &decided_}) if (const auto its = changes->find(name); its != changes->end()) return its->second;
    auto content = readFile(path_ + name);
    if (!content && fileExists(path_ + name)) setAside(name, "it cannot be read");          // or the next would take its place
    return content;
}
void saveFolder::put(const std::string& name, std::string content) { if (read(name) != content) waiting_[name] = std::move(content); }
void saveFolder::remove(const std::string& name) { if (read(name)) waiting_[name] = std::nullopt; }

bool saveFolder::commit(bool keepsRefused, bool waitsForDisk) {
    finishLast();
    settle();
    if (waiting_.empty()) return true;
    contents all = decided_;
    for (auto& [name, content] : waiting_) all[name] = std::move(content);
    waiting_.clear();
    const bool isSaved = (waitsForDisk ? writeFileSafely : writeFileSoon)(path_ + unfinished, packed(all));
    if (isSaved || keepsRefused) {
        decided_ = std::move(all);
        below_ = isSaved ? contents() : contents{{unfinished, readFile(path_ + unfinished)}};        // where all of another window's may lie
        if (!isSaved) for (const auto& [name, content] : decided_) below_[name] = readFile(path_ + name);
    }
    if (isSaved && !bringToPlaces()) logWarning("the disk has no room for all files of a saved game: they wait in \"" + unfinished + "\"");
    return isSaved;
}
/// What finds no place stays in the one file, and goes into the next one, too. All others are there when this returns; that
/// they are on the disk as well, nobody has to wait for: until then the one file stays.
bool saveFolder::bringToPlaces() {
    std::vector<std::string> placed;
    std::erase_if(decided_, [&](const auto& change) {
        const auto& [name, content] = change;
        const bool isPlaced = content ? writeFileSoon(path_ + name, *content) : deleteFile(path_ + name);
        if (isPlaced) placed.push_back(path_ + name);
        return isPlaced;
    });
    if (!decided_.empty()) return false;
    const auto date = [last = path_ + unfinished] { std::error_code none; return std::filesystem::last_write_time(last, none); };
    cleaning_ = std::async(std::launch::async, [placed, last = path_ + unfinished, date, written = date()] {
        const bool isDone = flushFile(last) && std::all_of(placed.begin(), placed.end(), flushFile);
        if (isDone && date() == written) deleteFile(last);                 // else it is another window's by now
    });
    return true;
}
/// What only this run knows is forgotten once another window has saved there, or that would be lost with the next save.
void saveFolder::giveWay() {
    const auto isAnothers = [this](const auto& its) {
        const auto content = readFile(path_ + its.first);
        return content != its.second && (content || its.first != unfinished);          // the one file goes once all of it is in its places
    };
    if (std::ranges::any_of(below_, isAnothers)) below_.clear(), lastIsFinished_ = false;
}
void saveFolder::finishLast() {
    if (lastIsFinished_) return;
    const auto turn = hold();                  // who is saving finishes his own
    lastIsFinished_ = true;
    decided_.clear();
    const auto left = read(unfinished);
    if (!left) return;
    if (auto changes = unpacked(*left)) {
        decided_ = std::move(*changes);
        bringToPlaces();
    } else setAside(unfinished, "it is no list of changes");
}
void saveFolder::setAside(const std::string& name, const std::string& fault) {
    waiting_.erase(name);
    decided_.erase(name);
    const std::string aside = setFileAside(path_ + name);
    logWarning("\"" + name + "\" is damaged: " + fault + (aside.empty() ? "" : ". It is kept as " + aside));
    damaged_.push_back(name);
}

// "put 12 Save State 3-01.txt", the twelve bytes, a line's end; or "remove Save State 3-01_0.png". Last of all a number that follows from all before it.

std::string saveFolder::packed(const contents& changes) {
    std::string all(opening);
    for (const auto& [name, content] : changes) {
        if (content) all.append("put ").append(std::to_string(content->size())).append(" ").append(name).append("\n").append(*content).append("\n");
        else all.append("remove ").append(name).append("\n");
    }
    return all.append(ending).append(std::to_string(sumOf({all.data(), all.size() - ending.size()})));
}
/// Somebody else may have written it: it names files of this folder and nothing else.
static bool isPlainName(std::string_view name) {
    const bool isFolder = name == "." || name == ".." || name == unfinished;
    return !name.empty() && !isFolder && name.find_first_of(std::string_view("/\0", 2)) == name.npos;
}
std::optional<saveFolder::contents> saveFolder::unpacked(std::string_view all) {
    const std::size_t last = all.rfind(ending);
    if (!all.starts_with(opening) || last == all.npos || all.substr(last + ending.size()) != std::to_string(sumOf(all.substr(0, last)))) return {};
    contents changes;
    std::string_view rest = all.substr(opening.size(), last - opening.size());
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
