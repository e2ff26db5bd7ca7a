#pragma once
#include "blocks/saveFolder.h"
#include "platform/storage/nrbf.h"

// Behind the records stands their checksum, a 64-bit FNV-1a: without it, a damaged file could tell of other amounts. Who
// knows nothing of it stops reading where the records end; a file without it counts.
inline constexpr std::string_view checksumMark = "sum ";

template <class T>
void writeRecords(const savedFile& file, const std::vector<shared<T>>& records) {
    const std::string content = toNrbf(records);
    file.put(content + std::string(checksumMark) + std::to_string(hashOf(content)));
}

/// The records in a file of saved games; none when there is no file. One that cannot be read is kept under another name.
template <class T>
std::vector<shared<T>> readRecords(const savedFile& file) {
    const auto content = file.read();
    if (!content) return {};
    std::string_view unread = *content;
    std::string fault;
    auto list = fromNrbf<std::vector<shared<T>>>(unread, fault);
    if (list && unread.starts_with(checksumMark)
            && unread.substr(checksumMark.size()) != std::to_string(hashOf({content->data(), content->size() - unread.size()}))) {
        fault = "it has been altered";
        list.reset();
    }
    if (!list) file.setAside(fault);
    return list ? std::move(*list) : std::vector<shared<T>>();
}

/// A file that keeps one kind of things: for each slot of saved games one record, in it one for each player.
///     slotRecords kept(path, &persistanceWeaponListBySaveSlotInfo::playerWeaponList);
template <class S, class P>
class slotRecords {
public:
    slotRecords(const std::string& path, std::vector<shared<P>> S::*playerRecords)
        : file_(path),
          playerRecords_(playerRecords),
          slots_(readRecords<S>(file_)) {}

    std::size_t slotCount() const { return slots_.size(); }

    shared<S> findSlot(int saveNumber) const {
        for (const auto& candidate : slots_)
            if (candidate->saveNumber == saveNumber) return candidate;
        return nullptr;
    }

    shared<P> find(int saveNumber, int playerID) const {
        const int at = indexOf(saveNumber, playerID);
        return at < 0 ? nullptr : ((*findSlot(saveNumber)).*playerRecords_)[at];
    }

    /// The place of his record in that slot; -1 when there is none.
    int indexOf(int saveNumber, int playerID) const {
        const auto found = findSlot(saveNumber);
        if (found)
            for (std::size_t i = 0; i < ((*found).*playerRecords_).size(); ++i)
                if (((*found).*playerRecords_)[i]->playerID == playerID) return static_cast<int>(i);
        return -1;
    }

    /// For what all players share: whoever saved first stands for them.
    shared<P> findCommonRecord(int saveNumber) const {
        const auto found = findSlot(saveNumber);
        return !found || ((*found).*playerRecords_).empty() ? nullptr : ((*found).*playerRecords_).front();
    }

    /// Takes the place of the old record of that player, or comes behind the others.
    void store(int saveNumber, const shared<P>& record) { store(saveNumber, find(saveNumber, record->playerID), record); }

    /// For players and things that aren't there to be saved: their records stay as in the slot where the game began.
    void copySlot(int fromSlot, int toSlot) {
        const auto source = findSlot(fromSlot);
        if (fromSlot == toSlot || (!source && !findSlot(toSlot))) return;
        (*findOrAddSlot(toSlot)).*playerRecords_ = source ? (*source).*playerRecords_ : std::vector<shared<P>>();
        writeRecords(file_, slots_);
    }

    void storeCommonRecord(int saveNumber, const shared<P>& record) {
        const auto old = findCommonRecord(saveNumber);
        if (old) record->playerID = old->playerID;
        store(saveNumber, old, record);
    }

private:
    shared<S> findOrAddSlot(int saveNumber) {
        if (const auto existing = findSlot(saveNumber)) return existing;
        slots_.emplace_back(std::make_shared<S>())->saveNumber = saveNumber;
        return slots_.back();
    }

    void store(int saveNumber, const shared<P>& old, const shared<P>& record) {
        auto& all = (*findOrAddSlot(saveNumber)).*playerRecords_;
        if (old) std::replace(all.begin(), all.end(), old, record);
        else all.push_back(record);
        writeRecords(file_, slots_);
    }

    savedFile file_;
    std::vector<shared<P>> S::*playerRecords_;
    std::vector<shared<S>> slots_;
};
