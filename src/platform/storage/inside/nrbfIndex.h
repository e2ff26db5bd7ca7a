#pragma once
#include "platform/storage/inside/nrbfFormat.h"
#include <cstring>
#include <memory>
#include <stdexcept>
#include <unordered_map>
#include <vector>

namespace nrbf {

/// Whatever is wrong with a stream; ends its reading.
struct formatError : std::runtime_error {
    using runtime_error::runtime_error;
};

/// Reads bytes and never goes past their end.
struct cursor {
    const char *at, *end;

    std::size_t bytesLeft() const { return static_cast<std::size_t>(end - at); }

    const char* take(std::size_t bytes) {
        if (bytes > bytesLeft()) throwTooShort();
        return std::exchange(at, at + bytes);
    }

    template <class T>
    T get() {
        T value;
        std::memcpy(&value, take(sizeof value), sizeof value);
        return value;
    }

    std::int32_t readCount();  ///< Of things that stand in the stream.
    std::string_view readPrefixedString();
    void skipPrimitive(std::uint8_t primitive);
    [[noreturn]] static void throwTooShort();
};

/// The description of a class: its members and how they are written.
struct classLayout {
    struct member {
        std::string_view name;
        std::uint8_t kind, primitive;
    };

    /// So many bytes of plain numbers, then a member of another kind: what walks over an object goes from one to the next.
    struct fixedSizeRun {
        std::uint32_t bytes;
        const member* nextMember;
    };

    std::string_view name;
    std::vector<member> members;
    std::vector<fixedSizeRun> fixedSizeRuns;
    std::uint32_t endOffset;  // then come its first object's members
    int index;                // among its stream's layouts
};

/// Where every object of a stream stands: one walk over all of it, which checks its build and makes nothing.
class streamIndex {
public:
    explicit streamIndex(std::string_view& data);  ///< `data` then begins after the stream.

    struct objectEntry {
        std::uint32_t offset = 0;       // where the object begins; no object is the first thing in a stream
        std::int32_t layoutIndex = -1;  // if it brings one
        std::int32_t recordIndex = 0;   // for the reader: the number of the record that it made of it
    };

    objectEntry& find(std::int32_t id);  ///< Throws when there is none.

    cursor cursorAt(std::uint32_t from) const { return {base_ + from, end_}; }

    /// Reads the head of an object of a class; its members follow.
    const classLayout& readObjectHead(cursor&, std::uint8_t kind);

    int layoutCount() const { return static_cast<int>(classLayouts_.size()); }

    std::int32_t rootId = 0;

private:
    void add(std::int32_t id, objectEntry);
    void scanRecord(cursor&, std::uint8_t kind, int depth);
    void scanMembers(cursor&, const classLayout&, int depth);
    void scanArray(cursor&, std::uint8_t kind, int depth);
    std::int32_t scanValue(cursor&, int depth);  ///< Any but a bare primitive; answers for how many items it stands.
    int readClassLayout(cursor&, std::uint8_t kind);

    std::uint32_t offset(const cursor& c) const { return static_cast<std::uint32_t>(c.at - base_); }

    const char *base_, *end_;
    std::vector<objectEntry> denseEntries_;  // by number, which nearly all streams count from 1
    std::unordered_map<std::int32_t, objectEntry> sparseEntries_;
    std::size_t denseIdLimit_;
    std::vector<std::unique_ptr<classLayout>> classLayouts_;
};

/// What describes a member or item, after its kind.
void readItemType(cursor&, std::uint8_t kind, std::uint8_t& primitive);

struct arrayHead {
    std::int32_t length;
    std::uint8_t elementKind, primitive;
};

arrayHead readArrayHead(cursor&, std::uint8_t kind);  ///< After its number; the items follow.

}
