/*
 * Walks a whole stream once, notes where each numbered object begins, and throws formatError when
 * the build is broken. The constructor checks the head and gives the outer records to scanRecord;
 * from there scanMembers and scanArray call scanValue, which calls scanRecord again for what is
 * nested, all moving one shared cursor. Afterwards find, cursorAt and readObjectHead use the noted
 * offsets to begin at an object. Names are views into the caller's bytes, so these must outlive
 * the index.
 */
#include "platform/storage/inside/nrbfIndex.h"

using namespace nrbf;

void cursor::throwTooShort() { throw formatError("it ends too early"); }

std::int32_t cursor::readCount() {
    const auto n = get<std::int32_t>();
    if (n < 0) throw formatError("a negative count");
    return n;
}

// The length comes in groups of seven bits, lowest first, and a byte above 127 says that another
// follows: 0xAC 0x02 gives 44 + (2 << 7) = 300. The answer points into the stream.
std::string_view cursor::readPrefixedString() {
    std::size_t length = get<std::uint8_t>();
    if (length > 127) {
        length &= 127;
        for (int shift = 7;; shift += 7) {
            const auto b = get<std::uint8_t>();
            if (shift == 28 && b > 7) throw formatError("a text of absurd length");
            length |= static_cast<std::size_t>(b & 127) << shift;
            if (b < 128) break;
        }
    }
    return {take(length), length};
}

/// Bytes of a primitive; 0 when they differ from value to value.
static std::uint32_t fixedSizeOf(std::uint8_t primitive) {
    switch (primitive) {
    case boolean:
    case byte:
    case int8: return 1;
    case int16:
    case uint16: return 2;
    case int32:
    case uint32:
    case real32: return 4;
    case real64:
    case int64:
    case uint64:
    case timeSpan:
    case dateTime: return 8;
    case character:
    case decimal: return 0;
    default: throw formatError("an unknown kind of number");
    }
}

void cursor::skipPrimitive(std::uint8_t primitive) {
    if (const std::uint32_t size = fixedSizeOf(primitive)) take(size);
    else if (primitive == decimal) readPrefixedString();
    else {
        const auto first = get<std::uint8_t>();  // of a character's one to four bytes
        take(first < 0x80 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3);
    }
}

void nrbf::readItemType(cursor& c, std::uint8_t kind, std::uint8_t& primitive) {
    switch (kind) {
    case primitiveItem:
    // The size is dropped: the call is made because it throws on an unknown primitive, so walks
    // over a finished layout meet known ones only.
    case primitiveArrayItem: fixedSizeOf(primitive = c.get<std::uint8_t>()); break;
    case systemClassItem: c.readPrefixedString(); break;
    case classItem: c.readPrefixedString(), c.take(4); break;
    case stringItem:
    case objectItem:
    case objectArrayItem:
    case stringArrayItem: break;
    default: throw formatError("an unknown kind of member");
    }
}

arrayHead nrbf::readArrayHead(cursor& c, std::uint8_t kind) {
    if (kind == binaryArray && (c.get<std::uint8_t>() != 0 || c.get<std::int32_t>() != 1))
        throw formatError("an array of more than one dimension");
    arrayHead a{c.readCount(), objectItem, 0};
    if (kind == arrayOfPrimitives) a.elementKind = primitiveItem;
    else if (kind == arrayOfStrings) a.elementKind = stringItem;
    else if (kind == binaryArray) a.elementKind = c.get<std::uint8_t>();
    readItemType(c, a.elementKind, a.primitive);
    return a;
}

streamIndex::streamIndex(std::string_view& data) : base_(data.data()), end_(base_ + data.size()) {
    if (data.size() > 0x3FFFFFFF) throw formatError("it is too long");
    constexpr std::size_t shortestObjectSize = 6;
    constexpr std::size_t usualObjectSize = 32;
    // Numbers below this limit get a place in the vector, the others go to the map, so one huge
    // number in a short stream cannot demand a huge vector. 6000 bytes give 6000 / 6 + 1024 =
    // 2024.
    denseIdLimit_ = data.size() / shortestObjectSize + 1024;
    denseEntries_.resize(data.size() / usualObjectSize + 1);
    cursor c{base_, end_};
    if (c.get<std::uint8_t>() != streamHeader) throw formatError("this is no such stream");
    rootId = c.get<std::int32_t>();
    c.take(4);
    if (c.get<std::int32_t>() != 1 || c.get<std::int32_t>() != 0) throw formatError("an unknown version");
    for (std::uint8_t kind; (kind = c.get<std::uint8_t>()) != messageEnd;) scanRecord(c, kind, 0);
    // From now on cursors of this index stop at the end of this stream, not in what follows it.
    // `data` moves only after this, so a throw leaves it as it was.
    end_ = c.at;
    data.remove_prefix(offset(c));
}

streamIndex::objectEntry& streamIndex::find(std::int32_t id) {
    if (id > 0 && static_cast<std::size_t>(id) < denseEntries_.size() && denseEntries_[id].offset) return denseEntries_[id];
    const auto sparseEntry = sparseEntries_.find(id);
    if (sparseEntry == sparseEntries_.end()) throw formatError("a reference to an object that is not there");
    return sparseEntry->second;
}

void streamIndex::add(std::int32_t id, objectEntry newEntry) {
    const auto number = static_cast<std::size_t>(id);
    const bool isDense = id > 0 && number < denseIdLimit_;
    // Doubling keeps the moves few, but never past the limit. With 188 places and a limit of 2024,
    // number 200 makes it 376, while number 1500 makes it 1501.
    if (isDense && denseEntries_.size() <= number)
        denseEntries_.resize(std::max(number + 1, std::min(denseEntries_.size() * 2, denseIdLimit_)));
    objectEntry& entry = isDense ? denseEntries_[number] : sparseEntries_[id];
    if (entry.offset) throw formatError("two objects with one number");
    entry = newEntry;
}

int streamIndex::readClassLayout(cursor& c, std::uint8_t kind) {
    auto layout = std::make_unique<classLayout>();
    layout->name = c.readPrefixedString();
    const auto count = static_cast<std::size_t>(c.readCount());
    // A name takes at least one byte, so a larger count must be wrong. It is tested before the
    // resize, which would allocate whatever the count says.
    if (count > c.bytesLeft()) throw formatError("more members than bytes");
    layout->members.resize(count);
    for (auto& m : layout->members) m = {c.readPrefixedString(), objectItem, 0};
    if (kind == systemClassWithTypes || kind == classWithTypes) {
        for (auto& m : layout->members) m.kind = c.get<std::uint8_t>();
        for (auto& m : layout->members) readItemType(c, m.kind, m.primitive);
    }
    if (kind == classWithMembers || kind == classWithTypes) c.take(4);
    std::uint32_t bytes = 0;
    for (const auto& m : layout->members) {
        // An int32, a real32, a text and a boolean give the runs {8, text} and {1, nullptr}. A
        // character has no fixed size and ends a run as a text does. The pointers hold because
        // `members` is not resized again.
        const std::uint32_t size = m.kind == primitiveItem ? fixedSizeOf(m.primitive) : 0;
        if (size) bytes += size;
        else layout->fixedSizeRuns.push_back({std::exchange(bytes, 0), &m});
    }
    layout->fixedSizeRuns.push_back({bytes, nullptr});
    layout->endOffset = offset(c);
    layout->index = layoutCount();
    classLayouts_.push_back(std::move(layout));
    return classLayouts_.back()->index;
}

// The cursor stands just after the kind. A classWithId holds its own number and then that of the
// object that brought the layout, and its members follow at once. The other kinds find the layout
// under their own number and must jump over the description.
const classLayout& streamIndex::readObjectHead(cursor& c, std::uint8_t kind) {
    const objectEntry& entry = find(kind == classWithId ? (c.take(4), c.get<std::int32_t>()) : c.get<std::int32_t>());
    if (entry.layoutIndex < 0) throw formatError("a class without a description");
    const classLayout& layout = *classLayouts_[entry.layoutIndex];
    if (kind != classWithId) c.at = base_ + layout.endOffset;
    return layout;
}

void streamIndex::scanRecord(cursor& c, std::uint8_t kind, int depth) {
    constexpr int deepest = 50;
    if (depth > deepest) throw formatError("objects too deep inside each other");
    const std::uint32_t recordOffset = offset(c) - 1;
    switch (kind) {
    case classWithId: {
        // The copy lets readObjectHead read both numbers again while `c` moves past them. An
        // object that names itself is already added, without a layout, and so is refused.
        cursor head = c;
        add(c.get<std::int32_t>(), {recordOffset});
        c.take(4);
        return scanMembers(c, readObjectHead(head, kind), depth);
    }
    case systemClassWithMembers:
    case classWithMembers:
    case systemClassWithTypes:
    case classWithTypes: {
        const auto id = c.get<std::int32_t>();
        const int layoutIndex = readClassLayout(c, kind);
        // Added before its members are walked, since an object nested in them may already be a
        // classWithId that refers to this one.
        add(id, {recordOffset, layoutIndex});
        return scanMembers(c, *classLayouts_[layoutIndex], depth);
    }
    case objectString: add(c.get<std::int32_t>(), {recordOffset}), c.readPrefixedString(); return;
    case arrayOfPrimitives:
    case arrayOfObjects:
    case arrayOfStrings:
    case binaryArray: add(c.get<std::int32_t>(), {recordOffset}); return scanArray(c, kind, depth);
    case binaryLibrary: c.take(4), c.readPrefixedString(); return;
    default: throw formatError("an unknown record");
    }
}

void streamIndex::scanMembers(cursor& c, const classLayout& layout, int depth) {
    for (const auto& run : layout.fixedSizeRuns) {
        c.take(run.bytes);
        if (!run.nextMember) return;
        if (run.nextMember->kind == primitiveItem) c.skipPrimitive(run.nextMember->primitive);
        else if (c.bytesLeft() && (*c.at == objectNulls || *c.at == objectNulls256)) throw formatError("a run of nulls outside an array");
        else scanValue(c, depth);
    }
}

void streamIndex::scanArray(cursor& c, std::uint8_t kind, int depth) {
    const arrayHead a = readArrayHead(c, kind);
    if (a.elementKind != primitiveItem) {
        for (std::int32_t i = 0; i < a.length;) {
            const std::int32_t itemCount = scanValue(c, depth);
            // Compared with what is left, because i + itemCount could overflow. For five items, a
            // text, a run of three nulls and a reference bring i to 1, 4 and 5.
            if (itemCount > a.length - i) throw formatError("more items than the array has");
            i += itemCount;
        }
    } else if (const std::size_t size = fixedSizeOf(a.primitive)) c.take(size * static_cast<std::size_t>(a.length));
    else
        for (std::int32_t i = 0; i < a.length; ++i) c.skipPrimitive(a.primitive);
}

std::int32_t streamIndex::scanValue(cursor& c, int depth) {
    for (bool afterLibrary = false;; afterLibrary = true) {
        const auto kind = c.get<std::uint8_t>();
        // scanMembers looks for runs of nulls in the first byte only, so one that hides behind a
        // library has to be caught here.
        if (afterLibrary && (kind == objectNulls || kind == objectNulls256)) throw formatError("a library of nothing");
        switch (kind) {
        case binaryLibrary: scanRecord(c, kind, depth); continue;  // of the class that follows
        case objectNull: return 1;
        case objectNulls256: return c.get<std::uint8_t>();
        case objectNulls: return c.readCount();
        case memberReference: c.take(4); return 1;
        case memberPrimitive: c.skipPrimitive(c.get<std::uint8_t>()); return 1;
        case arrayOfPrimitives:
        case arrayOfObjects:
        case arrayOfStrings:
        case binaryArray: throw formatError("an array inside an object");
        // The only place where the depth grows: an outer object has 0, an object in it 1, and 51
        // is refused before the recursion can exhaust the stack.
        default: scanRecord(c, kind, depth + 1); return 1;
        }
    }
}
