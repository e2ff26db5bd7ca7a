#include "platform/storage/inside/nrbfIndex.h"
#include "platform/storage/nrbf.h"
#include <set>

using namespace nrbf;
using reflection::valueType;

namespace {

/// A name from the stream, fit for a message.
std::string shown(std::string_view name) {
    std::string s(name.substr(0, 60));
    for (char& c : s) if (c < ' ' || c > '~') c = '?';
    return s;
}

/// Whether records of this class can hold others of it, however deep.
bool holdsItself(const classInfo& c) {
    std::set<const classInfo*> seen;
    std::vector<const classInfo*> open{&c};
    while (!open.empty()) {
        const classInfo* next = open.back();
        open.pop_back();
        for (const auto& f : next->fields) {
            const valueType* t = f.type;
            while (t->kind == valueType::list) t = t->element;
            if (t->kind != valueType::record && t->kind != valueType::shared) continue;
            const classInfo* held = findClass(t->name);
            if (held == &c) return true;
            if (seen.insert(held).second) open.push_back(held);
        }
    }
    return false;
}

/// Fills a value from an indexed stream. The value's type decides what may stand there.
class reader {
public:
    explicit reader(std::string_view& data) : budget_(16'000'000 + data.size() * 16), all_(data), bindings_(all_.shapeCount()), made_(all_.objects.size()) {}

    void run(const valueType& type, void* value) {
        fill(type, value, all_.place(all_.root), 0);
        for (std::size_t i = 0; i < waiting_.size(); ++i) {
            const record r = waiting_[i];     // the list grows below
            members(*r.as, r.at, all_.objects[r.place], r.depth);
        }
    }

private:
    struct binding {                          // a described class and the record that it fills
        const valueType* type = nullptr;
        const classInfo* info = nullptr;
        bool holdsItself = false;
        std::vector<const reflection::field*> fields;
    };
    struct record { const binding* as; void* at; int place, depth; };

    /// A small stream can name the same long list many times over; it gets no more memory than a large one.
    void spend(std::size_t bytes) {
        if (bytes > budget_) throw damage("it would fill the memory");
        budget_ -= bytes;
    }

    const binding& bind(const shape& s, const valueType& t) {
        binding& b = bindings_[s.number];
        if (b.type == &t) return b;
        if (s.name != streamName(t.name)) throw damage("a " + shown(s.name) + " in the place of a " + streamName(t.name));
        b = {&t, findClass(t.name), false, {}};
        b.holdsItself = ::holdsItself(*b.info);
        for (const auto& m : s.members) {
            const reflection::field* f = b.info->findField(m.name);
            if (!f) throw damage(shown(s.name) + " has no " + shown(m.name));
            if (std::find(b.fields.begin(), b.fields.end(), f) != b.fields.end()) throw damage(shown(m.name) + " stands there twice");
            b.fields.push_back(f);
        }
        return b;
    }

    void members(const binding& b, void* at, const object& o, int depth) {
        cursor c = all_.read(o);
        for (std::size_t i = 0; i < b.fields.size(); ++i) {
            const auto& f = *b.fields[i];
            const auto& m = o.type->members[i];
            if (m.item == primitiveItem) primitive(c, m.primitive, *f.type, static_cast<char*>(at) + f.offset);
            else value(c, *f.type, static_cast<char*>(at) + f.offset, depth);
        }
    }

    static void primitive(cursor& c, std::uint8_t kind, const valueType& t, void* to) {
        const primitiveKind wanted = primitiveOf(t);
        if (kind != wanted && !(wanted == dateTime && kind == int64)) throw damage("a number of another kind than expected");
        if (wanted != boolean) std::memcpy(to, c.take(t.size), t.size);
        else if (const auto b = c.get<std::uint8_t>(); b < 2) *static_cast<bool*>(to) = b;
        else throw damage("neither true nor false");
    }

    /// What stands here, or where it refers to. -1 is null; bare numbers are filled in at once and answer -2.
    int next(cursor& c, const valueType& t, void* to) {
        for (;;) {
            switch (c.get<std::uint8_t>()) {
            case binaryLibrary: c.take(4), c.letters(); continue;
            case objectNull: return -1;
            case memberReference: return all_.place(c.get<std::int32_t>());
            case memberPrimitive: primitive(c, c.get<std::uint8_t>(), t, to); return -2;
            default:                          // an object with its number
                const int place = all_.place(c.get<std::int32_t>());
                c.at = all_.read(all_.objects[place]).end;
                return place;
            }
        }
    }
    void value(cursor& c, const valueType& t, void* to, int depth) {
        const int place = next(c, t, to);
        if (place >= 0) fill(t, to, place, depth);
        else if (place == -1 && (primitiveOf(t) || t.kind == valueType::enumeration || t.kind == valueType::record)) throw damage("null in the place of a value");
    }

    void fill(const valueType& t, void* to, int place, int depth) {
        constexpr int deepest = 500;
        if (depth > deepest) throw damage("records too deep inside each other");
        const object& o = all_.objects[place];
        const auto expect = [&](object::kinds k) { if (o.kind != k) throw damage("an object of another kind than expected"); };
        switch (t.kind) {
        case valueType::text: {
            expect(object::text);
            spend(o.end - o.begin);
            const cursor letters = all_.read(o);
            static_cast<std::string*>(to)->assign(letters.at, letters.end);
            break;
        }
        case valueType::enumeration: {        // an object around its number, whatever its class is called
            expect(object::instance);
            const auto& m = o.type->members;
            if (m.size() != 1 || m[0].name != "value__" || m[0].item != primitiveItem || m[0].primitive != int32) throw damage("no enumeration");
            cursor c = all_.read(o);
            *static_cast<std::int32_t*>(to) = c.get<std::int32_t>();
            break;
        }
        case valueType::list: case valueType::flags:
            expect(object::instance);
            list(t, to, o, depth);
            break;
        case valueType::shared: {
            expect(object::instance);
            const binding& b = bind(*o.type, t);
            if (void* first = std::exchange(made_[place], to)) {
                if (b.holdsItself) throw damage("a record inside itself");
                t.share(to, t.owner(first));
                break;
            }
            constexpr std::size_t smallRecord = 64;
            spend(smallRecord);
            t.share(to, b.info->table.newRecord());
            waiting_.push_back({&b, t.at(to, 0), place, depth + 1});
            break;
        }
        case valueType::record:
            expect(object::instance);
            members(bind(*o.type, t), to, o, depth + 1);
            break;
        default: throw damage("an object in the place of " + std::string(t.name));
        }
    }

    void list(const valueType& t, void* to, const object& o, int depth) {
        if (!o.type->name.starts_with(listClass)) throw damage("a " + shown(o.type->name) + " in the place of a list");
        static constexpr valueType nothing{valueType::event, 0, "array"};
        int array = -1;
        std::int32_t size = 0;
        cursor c = all_.read(o);
        for (const auto& m : o.type->members) {
            const bool isNumber = m.item == primitiveItem && m.primitive == int32;
            if (m.name == "_items" && m.item != primitiveItem) array = next(c, nothing, nullptr);
            else if (m.name == "_size" && isNumber) size = c.get<std::int32_t>();
            else if (m.name == "_version" && isNumber) c.take(4);
            else throw damage("a list with a strange " + shown(m.name));
        }
        if (size < 0 || (size && array < 0)) throw damage("a list without items");
        if (size) items(t, to, all_.objects[array], size, depth);
    }
    void items(const valueType& t, void* to, const object& array, std::int32_t size, int depth) {
        if (array.kind != object::array || size > array.length) throw damage("a list that is longer than its items");
        const valueType& item = *t.element;
        spend(static_cast<std::size_t>(size) * std::max(item.size, 1u));
        cursor c = all_.read(array);
        if (array.item == primitiveItem) {
            if (primitiveOf(item) != array.primitive && !(primitiveOf(item) == dateTime && array.primitive == int64)) throw damage("a list of other numbers than expected");
            if (t.kind == valueType::flags) {
                auto& flags = *static_cast<std::vector<bool>*>(to);
                flags.resize(size);
                for (std::int32_t i = 0; i < size; ++i) {
                    bool b;
                    primitive(c, boolean, item, &b);
                    flags[i] = b;
                }
            } else {
                t.resize(to, size);
                std::memcpy(t.at(to, 0), c.take(size * item.size), size * item.size);
            }
            return;
        }
        if (t.kind == valueType::flags || primitiveOf(item)) throw damage("a list of objects in the place of one of numbers");
        t.resize(to, size);
        char* at = static_cast<char*>(t.at(to, 0));
        for (std::int32_t i = 0; i < size; ++i) {
            const auto kind = cursor(c).get<std::uint8_t>();
            if (kind == objectNull || kind == objectNulls || kind == objectNulls256) {
                if (item.kind != valueType::text) throw damage("an empty place in a list");
                ++c.at;
                i += (kind == objectNull ? 1 : kind == objectNulls ? c.get<std::int32_t>() : c.get<std::uint8_t>()) - 1;
            } else {
                char* to = at + static_cast<std::size_t>(i) * item.size;
                value(c, item, to, depth);
                if (item.kind == valueType::shared && !item.at(to, 0)) throw damage("an empty place in a list");
            }
        }
    }

    std::size_t budget_;
    streamIndex all_;
    std::vector<binding> bindings_;
    std::vector<void*> made_;                 // the shared pointer that first received the record of an object
    std::vector<record> waiting_;
};

}
std::string nrbf::read(std::string_view& data, const valueType& type, void* value) {
    std::string_view rest = data;
    try {
        reader(rest).run(type, value);
    } catch (const damage& d) {
        return d.what();
    }
    data = rest;
    return {};
}
