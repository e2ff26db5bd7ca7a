/*
 * Checks one stream from head to messageEnd and keeps a spot for each numbered object, so that a
 * reader can later jump to it by number. The constructor drives `record`, which recurses through
 * `members`, `array` and `value`; a cursor passed by reference carries the position through all of
 * them. Descriptions of classes are collected in shapes_ on the way, because later objects refer
 * back to them. The first damage leaves by exception, and no map comes into being.
 */
#include "platform/storage/inside/nrbfMap.h"

using namespace nrbf;

void cursor::tooShort() { throw damage("it ends too early"); }
std::int32_t cursor::count() {
    const auto n = get<std::int32_t>();
    if (n < 0) throw damage("a negative count");
    return n;
}
std::string_view cursor::prefixedString() {
    std::size_t length = get<std::uint8_t>();
    if (length > 127) {
        length &= 127;
        for (int shift = 7;; shift += 7) {
            const auto b = get<std::uint8_t>();
            // With at most 7 in the fifth byte the length stays below 2^31, and as 7 has no
            // continuation bit, no sixth byte is read.
            if (shift == 28 && b > 7) throw damage("a text of absurd length");
            length |= static_cast<std::size_t>(b & 127) << shift;
            if (b < 128) break;
        }
    }
    return {take(length), length};
}

/// Bytes of a primitive; 0 when they differ from value to value.
static std::uint32_t sizeOf(std::uint8_t primitive) {
    switch (primitive) {
    case boolean: case byte: case int8: return 1;
    case int16: case uint16: return 2;
    case int32: case uint32: case real32: return 4;
    case real64: case int64: case uint64: case timeSpan: case dateTime: return 8;
    case character: case decimal: return 0;
    default: throw damage("an unknown kind of number");
    }
}
void cursor::skipPrimitive(std::uint8_t kind) {
    if (const std::uint32_t size = sizeOf(kind)) take(size);
    else if (kind == decimal) prefixedString();
    else {
        const auto first = get<std::uint8_t>();  // of a character's one to four bytes
        // A first byte of 0xE2 is below 0xF0 but not below 0xE0, so two more bytes are taken.
        take(first < 0x80 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3);
    }
}
void nrbf::skipItemDetails(cursor& c, std::uint8_t item, std::uint8_t& primitive) {
    switch (item) {
    case primitiveItem: case primitiveArrayItem: sizeOf(primitive = c.get<std::uint8_t>()); break;
    case systemClassItem: c.prefixedString(); break;
    case classItem: c.prefixedString(), c.take(4); break;
    case stringItem: case objectItem: case objectArrayItem: case stringArrayItem: break;
    default: throw damage("an unknown kind of member");
    }
}
arrayHead nrbf::readArrayHead(cursor& c, std::uint8_t kind) {
    // The tests read as they go, so their order is that of the bytes; for other kinds the first
    // test fails and nothing is taken.
    if (kind == binaryArray && (c.get<std::uint8_t>() != 0 || c.get<std::int32_t>() != 1)) throw damage("an array of more than one dimension");
    arrayHead a{c.count(), objectItem, 0};
    if (kind == arrayOfPrimitives) a.item = primitiveItem;
    else if (kind == arrayOfStrings) a.item = stringItem;
    else if (kind == binaryArray) a.item = c.get<std::uint8_t>();
    skipItemDetails(c, a.item, a.primitive);
    return a;
}

streamMap::streamMap(std::string_view& data) : base_(data.data()), end_(base_ + data.size()) {
    // Keeps offsets within their 32 bits, and the sums of bytes in `describe` too.
    if (data.size() > 0x3FFFFFFF) throw damage("it is too long");
    constexpr std::size_t shortestObject = 6;
    constexpr std::size_t usualObject = 32;
    mostCounted_ = data.size() / shortestObject + 1024;
    spots_.resize(data.size() / usualObject + 1);
    cursor c{base_, end_};
    if (c.get<std::uint8_t>() != streamHeader) throw damage("this is no such stream");
    root = c.get<std::int32_t>();
    c.take(4);
    if (c.get<std::int32_t>() != 1 || c.get<std::int32_t>() != 0) throw damage("an unknown version");
    for (std::uint8_t kind; (kind = c.get<std::uint8_t>()) != messageEnd;) record(c, kind, 0);
    end_ = c.at;
    data.remove_prefix(offset(c));
}

// A place whose `at` is 0 is free, so the search goes on in the map, which holds the numbers that
// are not positive or not below mostCounted_. The reference may dangle once `add` enlarges spots_.
streamMap::spot& streamMap::find(std::int32_t id) {
    if (id > 0 && static_cast<std::size_t>(id) < spots_.size() && spots_[id].at) return spots_[id];
    const auto other = otherSpots_.find(id);
    if (other == otherSpots_.end()) throw damage("a reference to an object that is not there");
    return other->second;
}
void streamMap::add(std::int32_t id, spot s) {
    const auto number = static_cast<std::size_t>(id);
    const bool counted = id > 0 && number < mostCounted_;
    if (counted && spots_.size() <= number) spots_.resize(std::max(number + 1, std::min(spots_.size() * 2, mostCounted_)));
    spot& place = counted ? spots_[number] : otherSpots_[id];
    // Works for both stores, as the map's operator[] makes a new spot with `at` 0.
    if (place.at) throw damage("two objects with one number");
    place = s;
}

int streamMap::describe(cursor& c, std::uint8_t kind) {
    auto s = std::make_unique<shape>();
    s->name = c.prefixedString();
    const auto count = static_cast<std::size_t>(c.count());
    if (count > c.left()) throw damage("more members than bytes");
    s->members.resize(count);
    // Without types in the description, this default stays, and each member is walked as a record
    // that tells its own kind.
    for (auto& m : s->members) m = {c.prefixedString(), objectItem, 0};
    if (kind == systemClassWithTypes || kind == classWithTypes) {
        for (auto& m : s->members) m.item = c.get<std::uint8_t>();
        // A second loop, because the kinds of all members stand together before the details of the
        // first.
        for (auto& m : s->members) skipItemDetails(c, m.item, m.primitive);
    }
    if (kind == classWithMembers || kind == classWithTypes) c.take(4);
    // A member counted here took at least three bytes of the stream (name, kind, primitive) and
    // adds at most eight, so the sum cannot overflow.
    std::uint32_t bytes = 0;
    for (const auto& m : s->members) {
        const std::uint32_t size = m.item == primitiveItem ? sizeOf(m.primitive) : 0;
        if (size) bytes += size;
        else s->leaps.push_back({std::exchange(bytes, 0), &m});
    }
    // Added even when there are no members, as `members` stops at a null `to`. Two int32 alone
    // give the single leap {8, nullptr}.
    s->leaps.push_back({bytes, nullptr});
    s->begin = offset(c);
    s->number = shapeCount();
    // Moves the pointer and not the shape, so a reference that `members` holds survives when
    // nested objects add further shapes.
    shapes_.push_back(std::move(s));
    return shapes_.back()->number;
}
// Only an object that came with a description has a shape, so a classWithId must refer to such a
// one and not to another classWithId. During the walk it must also stand earlier in the stream.
const shape& streamMap::shapeOf(cursor& c, std::uint8_t kind) {
    const spot& s = find(kind == classWithId ? (c.take(4), c.get<std::int32_t>()) : c.get<std::int32_t>());
    if (s.shape < 0) throw damage("a class without a description");
    const shape& its = *shapes_[s.shape];
    if (kind != classWithId) c.at = base_ + its.begin;
    return its;
}

void streamMap::record(cursor& c, std::uint8_t kind, int depth) {
    constexpr int deepest = 50;
    if (depth > deepest) throw damage("objects too deep inside each other");
    // The kind has been taken already, so the object begins one byte back.
    const std::uint32_t here = offset(c) - 1;
    switch (kind) {
    case classWithId: {
        cursor head = c;
        add(c.get<std::int32_t>(), {here});
        c.take(4);
        return members(c, shapeOf(head, kind), depth);
    }
    case systemClassWithMembers: case classWithMembers: case systemClassWithTypes: case classWithTypes: {
        const auto id = c.get<std::int32_t>();
        const int its = describe(c, kind);
        // The spot needs the number from `describe`, but must exist before the members, which may
        // hold objects of this same class.
        add(id, {here, its});
        return members(c, *shapes_[its], depth);
    }
    case objectString: add(c.get<std::int32_t>(), {here}), c.prefixedString(); return;
    case arrayOfPrimitives: case arrayOfObjects: case arrayOfStrings: case binaryArray:
        add(c.get<std::int32_t>(), {here});
        return array(c, kind, depth);
    case binaryLibrary: c.take(4), c.prefixedString(); return;
    default: throw damage("an unknown record");
    }
}
void streamMap::members(cursor& c, const shape& its, int depth) {
    for (const auto& l : its.leaps) {
        c.take(l.bytes);
        if (!l.to) return;
        // A run of nulls counts for several items, which only `array` can add up. With no byte
        // left, `value` throws.
        if (l.to->item == primitiveItem) c.skipPrimitive(l.to->primitive);
        else if (c.left() && (*c.at == objectNulls || *c.at == objectNulls256)) throw damage("a run of nulls outside an array");
        else value(c, depth);
    }
}
void streamMap::array(cursor& c, std::uint8_t kind, int depth) {
    const arrayHead a = readArrayHead(c, kind);
    if (a.item != primitiveItem) {
        for (std::int32_t i = 0; i < a.length;) {
            // A run may be 0, but it has taken bytes, so the loop still ends. The length is never
            // used to allocate.
            const std::int32_t run = value(c, depth);
            if (run > a.length - i) throw damage("more items than the array has");
            i += run;
        }
    } else if (const std::size_t size = sizeOf(a.primitive)) c.take(size * static_cast<std::size_t>(a.length));
    else for (std::int32_t i = 0; i < a.length; ++i) c.skipPrimitive(a.primitive);
}

std::int32_t streamMap::value(cursor& c, int depth) {
    for (bool library = false;; library = true) {
        const auto kind = c.get<std::uint8_t>();
        // Needed because `members` checks only the byte before the library.
        if (library && (kind == objectNulls || kind == objectNulls256)) throw damage("a library of nothing");
        switch (kind) {
        case binaryLibrary: record(c, kind, depth); continue;  // of the class that follows
        case objectNull: return 1;
        case objectNulls256: return c.get<std::uint8_t>();
        case objectNulls: return c.count();
        // The number is not looked up, since its object may come later; `find` throws if it never
        // came.
        case memberReference: c.take(4); return 1;
        case memberPrimitive: c.skipPrimitive(c.get<std::uint8_t>()); return 1;
        // Arrays are accepted as outer records only; a member points to one by a memberReference.
        case arrayOfPrimitives: case arrayOfObjects: case arrayOfStrings: case binaryArray: throw damage("an array inside an object");
        default: record(c, kind, depth + 1); return 1;
        }
    }
}
