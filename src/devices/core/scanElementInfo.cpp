/*
 * Marks its object as scanned and keeps records of such objects in one file. Each change reads the
 * whole list, alters it and writes it back; added and the id change only after the write has
 * succeeded.
 */
#include "devices/core/scanElementInfo.h"
#include "platform/storage/files.h"
#include "platform/storage/nrbf.h"

void scanElementInfo::scanObject() {
    dataObject.read = true;
    if (useEventFunction) eventFunction();
}

static std::string databasePath() { return persistentFolder() + "/dataBase.txt"; }

scanElementInfo::list scanElementInfo::getList() const {
    const auto content = readFile(databasePath());
    if (!content) return {};
    std::string_view data = *content;
    std::string fault;
    auto all = fromNrbf<list>(data, fault);
    // One empty entry spoils the whole list, since the users of it follow each pointer unchecked.
    if (all && std::ranges::all_of(*all, [](const auto& element) { return bool(element); })) return *all;
    // Set aside before the empty list is returned, or the next save would write over it.
    logWarning("the list of scanned things cannot be read, " + (fault.empty() ? "it has gaps" : fault) + "; it is kept as "
                    + setFileAside(databasePath()),
            this);
    return {};
}

bool scanElementInfo::saveList(const list& elementList) const {
    const bool isWritten = writeFileSafely(databasePath(), toNrbf(elementList));
    if (!isWritten) logWarning("the list of scanned things could not be written", this);
    return isWritten;
}

void scanElementInfo::saveElement() {
    if (added) return;
    list all = getList();
    elementInfo record = dataObject;
    // Counted from the size: with 3 records the new one is 4. If 2 is then removed, 1, 3 and 4
    // remain, and the next is 4 again.
    record.id = static_cast<int>(all.size()) + 1;
    all.push_back(std::make_shared<elementInfo>(record));
    // After a failed write added stays false, so saving can be tried again.
    if (!saveList(all)) return;
    dataObject.id = record.id;
    added = true;
}

/// After a removal two may have the same number.
void scanElementInfo::removeELement() {
    list all = getList();
    const auto found = std::ranges::find_if(all,
            [&](const auto& one) { return one->id == dataObject.id && one->name == dataObject.name && one->info == dataObject.info; });
    if (found == all.end()) return;
    all.erase(found);
    if (!saveList(all)) return;
    added = false;
    dataObject.id = 0;
    readDataBase();
}

void scanElementInfo::readDataBase() const {
    for (const auto& element : getList()) logInformation(toText(element->id) + " " + element->info);
}
