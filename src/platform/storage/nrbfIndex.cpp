#include "platform/storage/inside/nrbfIndex.h"

using namespace nrbf;

std::string_view cursor::letters() {
    std::size_t length = 0;
    for (int shift = 0;; shift += 7) {
        const auto b = get<std::uint8_t>();
        if (shift == 28 && b > 7) throw damage("a text of absurd length");
        length |= static_cast<std::size_t>(b & 127) << shift;
        if (b < 128) return {take(length), length};
    }
}

/// Bytes of a primitive; 0 when they differ from value to value.
static std::size_t sizeOf(std::uint8_t primitive) {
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
    if (const std::size_t size = sizeOf(kind)) take(size);
    else if (kind == decimal) letters();
    else {
        const auto first = get<std::uint8_t>();  // of a character's one to four bytes
        take(first < 0x80 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3);
    }
}

streamIndex::streamIndex(std::string_view& data) : base_(data.data()) {
    if (data.size() > 0x7FFFFFFF) throw damage("it is too long");
    constexpr std::size_t shortestObject = 6;
    mostCounted_ = data.size() / shortestObject + 1024;
    cursor c{base_, base_ + data.size()};
    if (c.get<std::uint8_t>() != streamHeader) throw damage("this is no such stream");
    root = c.get<std::int32_t>();
    c.take(4);
    if (c.get<std::int32_t>() != 1 || c.get<std::int32_t>() != 0) throw damage("an unknown version");
    for (std::uint8_t kind; (kind = c.get<std::uint8_t>()) != messageEnd;) record(c, kind, 0);
    data.remove_prefix(offset(c));
}

int streamIndex::place(std::int32_t id) const {
    const bool counted = id > 0 && static_cast<std::size_t>(id) < places_.size();
    if (counted && places_[id] >= 0) return places_[id];
    const auto other = otherPlaces_.find(id);
    if (other == otherPlaces_.end()) throw damage("a reference to an object that is not there");
    return other->second;
}
int streamIndex::add(std::int32_t id, object o) {
    const int at = static_cast<int>(objects.size());
    const auto number = static_cast<std::size_t>(id);
    bool isNew;
    if (id > 0 && number < mostCounted_) {
        if (places_.size() <= number) places_.resize(std::max(number + 1, std::min(places_.size() * 2, mostCounted_)), -1);
        isNew = std::exchange(places_[number], at) < 0;
    } else isNew = otherPlaces_.emplace(id, at).second;
    if (!isNew) throw damage("two objects with one number");
    objects.push_back(o);
    return at;
}

void streamIndex::describeItem(cursor& c, std::uint8_t item, std::uint8_t& primitive) {
    switch (item) {
    case primitiveItem: case primitiveArrayItem: sizeOf(primitive = c.get<std::uint8_t>()); break;
    case systemClassItem: c.letters(); break;
    case classItem: c.letters(), c.take(4); break;
    case stringItem: case objectItem: case objectArrayItem: case stringArrayItem: break;
    default: throw damage("an unknown kind of member");
    }
}
const shape* streamIndex::describe(cursor& c, std::uint8_t kind) {
    auto s = std::make_unique<shape>();
    s->name = c.letters();
    const auto count = static_cast<std::size_t>(c.count());
    if (count > c.left()) throw damage("more members than bytes");
    s->members.resize(count);
    for (auto& m : s->members) m = {c.letters(), objectItem, 0};
    if (kind == systemClassWithTypes || kind == classWithTypes) {
        for (auto& m : s->members) m.item = c.get<std::uint8_t>();
        for (auto& m : s->members) describeItem(c, m.item, m.primitive);
    }
    if (kind == classWithMembers || kind == classWithTypes) c.take(4);
    s->number = static_cast<int>(shapes_.size());
    shapes_.push_back(std::move(s));
    return shapes_.back().get();
}

void streamIndex::record(cursor& c, std::uint8_t kind, int depth) {
    constexpr int deepest = 50;
    if (depth > deepest) throw damage("objects too deep inside each other");
    const auto number = [&] { return c.get<std::int32_t>(); };
    switch (kind) {
    case classWithId: {
        const std::int32_t id = number();
        const shape* type = objects[place(number())].type;
        if (!type) throw damage("a class without a description");
        return instance(c, id, type, depth);
    }
    case systemClassWithMembers: case classWithMembers: case systemClassWithTypes: case classWithTypes: {
        const std::int32_t id = number();
        return instance(c, id, describe(c, kind), depth);
    }
    case objectString: {
        object& o = objects[add(number(), {object::text})];
        const auto letters = c.letters();
        o.end = offset(c), o.begin = o.end - static_cast<std::uint32_t>(letters.size());
        return;
    }
    case arrayOfPrimitives: case arrayOfObjects: case arrayOfStrings: case binaryArray: return array(c, kind, depth);
    case binaryLibrary: number(), c.letters(); return;
    default: throw damage("an unknown record");
    }
}

void streamIndex::instance(cursor& c, std::int32_t id, const shape* type, int depth) {
    const int at = add(id, {.kind = object::instance, .begin = offset(c), .type = type});
    for (const auto& m : type->members) {
        if (m.item == primitiveItem) c.skipPrimitive(m.primitive);
        else if (c.left() && (*c.at == objectNulls || *c.at == objectNulls256)) throw damage("a run of nulls outside an array");
        else value(c, depth);
    }
    objects[at].end = offset(c);
}
void streamIndex::array(cursor& c, std::uint8_t kind, int depth) {
    object o{object::array};
    const auto id = c.get<std::int32_t>();
    if (kind == binaryArray && (c.get<std::uint8_t>() != 0 || c.get<std::int32_t>() != 1)) throw damage("an array of more than one dimension");
    o.length = c.count();
    o.item = kind == arrayOfPrimitives ? primitiveItem : kind == arrayOfStrings ? stringItem : objectItem;
    if (kind == binaryArray) o.item = c.get<std::uint8_t>();
    if (kind == arrayOfPrimitives || kind == binaryArray) describeItem(c, o.item, o.primitive);
    o.begin = offset(c);
    const int at = add(id, o);
    if (o.item != primitiveItem) {
        for (std::int32_t i = 0; i < o.length;) {
            const std::int32_t run = value(c, depth);
            if (run > o.length - i) throw damage("more items than the array has");
            i += run;
        }
    } else if (const std::size_t size = sizeOf(o.primitive)) c.take(size * static_cast<std::size_t>(o.length));
    else for (std::int32_t i = 0; i < o.length; ++i) c.skipPrimitive(o.primitive);
    objects[at].end = offset(c);
}

std::int32_t streamIndex::value(cursor& c, int depth) {
    for (bool library = false;; library = true) {
        const auto kind = c.get<std::uint8_t>();
        if (library && (kind == objectNulls || kind == objectNulls256)) throw damage("a library of nothing");
        switch (kind) {
        case binaryLibrary: record(c, kind, depth); continue;  // of the class that follows
        case objectNull: return 1;
        case objectNulls256: return c.get<std::uint8_t>();
        case objectNulls: return c.count();
        case memberReference: c.take(4); return 1;
        case memberPrimitive: c.skipPrimitive(c.get<std::uint8_t>()); return 1;
        case arrayOfPrimitives: case arrayOfObjects: case arrayOfStrings: case binaryArray: throw damage("an array inside an object");
        default: record(c, kind, depth + 1); return 1;
        }
    }
}
