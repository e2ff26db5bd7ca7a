#pragma once
#include "platform/storage/inside/nrbfFormat.h"
#include <cstring>
#include <memory>
#include <stdexcept>
#include <unordered_map>
#include <vector>

namespace nrbf {

/// Whatever is wrong with a stream; ends its reading.
struct damage : std::runtime_error { using runtime_error::runtime_error; };

/// Reads bytes and never goes past their end.
struct cursor {
    const char *at, *end;
    std::size_t left() const { return static_cast<std::size_t>(end - at); }
    const char* take(std::size_t bytes) {
        if (bytes > left()) tooShort();
        return std::exchange(at, at + bytes);
    }
    template <class T> T get() {
        T value;
        std::memcpy(&value, take(sizeof value), sizeof value);
        return value;
    }
    std::int32_t count();                     ///< Of things that stand in the stream.
    std::string_view prefixedString();
    void skipPrimitive(std::uint8_t kind);
    [[noreturn]] static void tooShort();
};

/// The description of a class: its members and how they are written.
struct shape {
    struct member { std::string_view name; std::uint8_t item, primitive; };
    /// So many bytes of plain numbers, then a member of another kind: what walks over an object goes from one to the next.
    struct leap { std::uint32_t bytes; const member* to; };
    std::string_view name;
    std::vector<member> members;
    std::vector<leap> leaps;
    std::uint32_t begin;                      // of the members of the object that it came with
    int number;                               // of the descriptions in a stream
};

/// Where every object of a stream stands: one walk over all of it, which checks its build and makes nothing.
class streamMap {
public:
    explicit streamMap(std::string_view& data);   ///< `data` then begins after the stream.

    struct spot {
        std::uint32_t at = 0;                 // where the object begins; no object is the first thing in a stream
        std::int32_t shape = -1;              // that it describes
        std::int32_t record = 0;              // for the reader: the number of the record that it made of it
    };
    spot& find(std::int32_t id);              ///< Throws when there is none.
    cursor read(std::uint32_t from) const { return {base_ + from, end_}; }
    /// Reads the head of an object of a class; its members follow.
    const shape& shapeOf(cursor&, std::uint8_t kind);
    int shapeCount() const { return static_cast<int>(shapes_.size()); }
    std::int32_t root = 0;

private:
    void add(std::int32_t id, spot);
    void record(cursor&, std::uint8_t kind, int depth);
    void members(cursor&, const shape&, int depth);
    void array(cursor&, std::uint8_t kind, int depth);
    std::int32_t value(cursor&, int depth);   ///< Any but a bare primitive; answers for how many items it stands.
    int describe(cursor&, std::uint8_t kind);
    std::uint32_t offset(const cursor& c) const { return static_cast<std::uint32_t>(c.at - base_); }

    const char *base_, *end_;
    std::vector<spot> spots_;                 // by number, which nearly all streams count from 1
    std::unordered_map<std::int32_t, spot> otherSpots_;
    std::size_t mostCounted_;
    std::vector<std::unique_ptr<shape>> shapes_;
};

/// What describes an array's items, after its kind.
void skipItemDetails(cursor&, std::uint8_t item, std::uint8_t& primitive);
struct arrayHead { std::int32_t length; std::uint8_t item, primitive; };
arrayHead readArrayHead(cursor&, std::uint8_t kind);  ///< After its number; the items follow.

}
