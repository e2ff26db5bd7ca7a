/*
 * Fills a value described by reflection types from a binary object stream, and gives an error text
 * where the two do not agree. An index finds the stream's objects by id, and class layouts are
 * matched with reflected classes once, so that filling a record is a walk over a prepared member
 * list. Inline objects and lists are read at once, while shared records met through a reference
 * are made empty and queued. When the queue is done, the remaining pointers to records of
 * recursive classes are set, after a check for cycles.
 */
#include "platform/storage/inside/nrbfIndex.h"
#include "platform/storage/nrbf.h"
#include <set>

using namespace nrbf;
using reflection::valueType;

namespace {

/// A name from the stream, fit for a message.
std::string printable(std::string_view name) {
    // The cut keeps messages short however long the name is. Bytes above 127 become question marks
    // whether char is signed or not: signed they compare below the space, unsigned above the
    // tilde.
    std::string s(name.substr(0, 60));
    for (char& c : s)
        if (c < ' ' || c > '~') c = '?';
    return s;
}

/// Whether records of this class can hold others of it, however deep.
bool isRecursive(const classInfo& c) {
    // A class enters seen before it is queued, so a cycle among other classes still ends. The
    // start class is left out of it, because meeting that one again is the answer.
    std::set<const classInfo*> seen;
    std::vector<const classInfo*> pending{&c};
    while (!pending.empty()) {
        const classInfo* next = pending.back();
        pending.pop_back();
        for (const auto& f : next->fields) {
            // A list counts as what it holds in the end: a list of lists of records leads to the
            // record's class.
            const valueType* t = f.type;
            while (t->kind == valueType::list) t = t->element;
            if (t->kind != valueType::record && t->kind != valueType::shared) continue;
            const classInfo* fieldClass = findClass(t->name);
            if (fieldClass == &c) return true;
            if (seen.insert(fieldClass).second) pending.push_back(fieldClass);
        }
    }
    return false;
}

/// Fills a value from a stream. The value's type decides what may stand there.
class reader {
public:
    // Members are built in the order of their declaration: the budget takes the size before index_
    // gets the view, and bindings_ needs the finished index_. A stream of 1,000 bytes may use
    // 16,016,000. bindings_ keeps its length from here on, so the queue can hold pointers into it.
    explicit reader(std::string_view& data) : memoryBudget_(16'000'000 + data.size() * 16), index_(data), bindings_(index_.layoutCount()) {}

    // The value must be a constructed object of this type, since its fields are assigned and not
    // created. Fixups come last, because filling the queued records adds new ones.
    void run(const valueType& type, void* value) {
        cursor c = index_.cursorAt(index_.find(index_.rootId).offset);
        readObject(c, type, value, 0);
        // Goes by index, because fill may append and move the storage. currentRecord_ is set
        // before each fill, so that the links found there start from the right record.
        for (std::size_t i = 0; i < unfilledRecords_.size(); ++i) {
            const unfilledRecord r = unfilledRecords_[i];  // the list grows below
            cursor memberCursor = r.memberCursor;
            currentRecord_ = r.index;
            fill(*r.typeBinding, r.target, memberCursor, r.depth);
        }
        applyFixups();
    }

private:
    /// A described class and the record that it fills, member by member.
    struct binding {
        // Type and offset come from the reflected class, kind and primitive from the stream's
        // layout. A copySize of 0 leaves the choice of reading to fill.
        struct member {
            const valueType* type;
            std::uint32_t offset;
            std::uint8_t kind, primitive, copySize;  // with a size: a number to copy
        };

        // Refers to the characters of the type's own name, so that bind can compare addresses as a
        // quick test.
        std::string_view name;  // of the record
        const classInfo* info = nullptr;
        bool isRecursive = false;
        std::vector<member> members;
    };

    // The cursor stands behind the object's head, where the value of the first member begins.
    struct unfilledRecord {
        const binding* typeBinding;
        void* target;
        cursor memberCursor;
        int depth, index;
    };

    // record `from` holds `to`
    struct link {
        int from, to;
    };

    // The first pointer already holds the record; the other one is still to receive it.
    struct fixup {
        const valueType* type;
        void *to, *firstPointer;
    };

    /// Limits the memory: a small stream can name the same long list many times over.
    void spendMemory(std::size_t bytes) {
        // Compared before the subtraction, because the unsigned budget would wrap round instead of
        // going below zero.
        if (bytes > memoryBudget_) throw formatError("it would fill the memory");
        memoryBudget_ -= bytes;
    }

    // Matches a layout from the stream with the class of t; the first call builds the member list
    // and later ones return it. A member that the class does not know is refused. A field that the
    // layout lacks is no error and keeps what the target holds.
    const binding& bind(const classLayout& layout, const valueType& t) {
        binding& b = bindings_[layout.index];
        if (b.name.data() == t.name.data()) return b;
        if (layout.name != classNameInStream(t.name))
            throw formatError("a " + printable(layout.name) + " in the place of a " + classNameInStream(t.name));
        // The same class name in another string: the members are worked out already.
        if (b.info) return b;
        b = {t.name, findClass(t.name), false, {}};
        // Several layouts can describe one class, so the answer is kept by class and the search is
        // not repeated.
        const auto [known, isNew] = isRecursiveByClass_.emplace(b.info, false);
        if (isNew) known->second = isRecursive(*b.info);
        b.isRecursive = known->second;
        for (const auto& m : layout.members) {
            const reflection::field* f = b.info->findField(m.name);
            if (!f) throw formatError(printable(layout.name) + " has no " + printable(m.name));
            for (auto& other : b.members)
                if (other.offset == f->offset) throw formatError(printable(m.name) + " stands there twice");
            // An int32 for a four-byte integer gets a copySize of 4. A boolean gets 0, since its
            // byte must be checked, and so does a number of the wrong kind, which readPrimitive
            // refuses when a record is filled.
            const bool isCopyable = m.kind == primitiveItem && matchesType(m.primitive, *f->type) && f->type->kind != valueType::boolean;
            b.members.push_back({f->type, f->offset, m.kind, m.primitive, static_cast<std::uint8_t>(isCopyable ? f->type->size : 0)});
        }
        return b;
    }

    // A point in time may also stand in the stream as a plain int64.
    static bool matchesType(std::uint8_t primitive, const valueType& t) {
        const primitiveKind wanted = primitiveOf(t);
        return wanted == primitive || (wanted == dateTime && primitive == int64);
    }

    // Values stand in the order of the layout, not of the class. The cursor must be at the first
    // one and ends behind the last.
    void fill(const binding& b, void* target, cursor& c, int depth) {
        for (const auto& m : b.members) {
            char* to = static_cast<char*>(target) + m.offset;
            // With a constant size the compiler can make this copy a plain load and store.
            if (m.copySize == 4) std::memcpy(to, c.take(4), 4);
            else if (m.copySize) std::memcpy(to, c.take(m.copySize), m.copySize);
            else if (m.kind == primitiveItem) readPrimitive(c, m.primitive, *m.type, to);
            else readValue(c, *m.type, to, depth);
        }
    }

    static void readPrimitive(cursor& c, std::uint8_t primitive, const valueType& t, void* to) {
        if (!matchesType(primitive, t)) throw formatError("a number of another kind than expected");
        // A boolean is not copied like the numbers: a bool with any byte but 0 or 1 in it would be
        // undefined behaviour.
        if (primitive != boolean) std::memcpy(to, c.take(t.size), t.size);
        else if (const auto b = c.get<std::uint8_t>(); b < 2) *static_cast<bool*>(to) = b;
        else throw formatError("neither true nor false");
    }

    /// A member or an item with its kind written before it. False: it was null.
    bool readValue(cursor& c, const valueType& t, void* to, int depth) {
        for (;;) {
            switch (c.get<std::uint8_t>()) {
            // Library entries can stand before a value; they are passed over until something else
            // comes.
            case binaryLibrary: c.take(4), c.readPrefixedString(); continue;
            case objectNull:
                // These kinds have no empty state. Text, lists and shared pointers do: they stay
                // untouched, and the caller decides what false means.
                if (primitiveOf(t) || t.kind == valueType::enumeration || t.kind == valueType::record)
                    throw formatError("null in the place of a value");
                return false;
            case memberPrimitive: readPrimitive(c, c.get<std::uint8_t>(), t, to); return true;
            case memberReference: {
                auto& entry = index_.find(c.get<std::int32_t>());
                if (t.kind == valueType::shared) readShared(entry, t, to, depth);
                else {
                    // The target is read with a cursor of its own, so that c stays behind the
                    // reference, at the next value.
                    cursor target = index_.cursorAt(entry.offset);
                    readObject(target, t, to, depth);
                }
                return true;
            }
            default:  // the object itself
                // The kind byte belongs to the object's head, which readObject reads itself.
                --c.at;
                readObject(c, t, to, depth);
                return true;
            }
        }
    }

    /// A record that several may refer to; it is filled later, so that long chains need no deep calls.
    void readShared(streamIndex::objectEntry& entry, const valueType& t, void* to, int depth) {
        cursor c = index_.cursorAt(entry.offset);
        // The head is read even for a known record, so that its class is checked against t at
        // every reference.
        const binding& b = bindObjectHead(c, t);
        if (!entry.recordIndex) {
            // This gives the entry its number, which the next line needs. A chain of 400 records
            // thus takes 400 places in the queue and not 400 nested calls, though its depth is
            // still counted.
            void* newRecord = makeRecord(entry, b, t, to);
            unfilledRecords_.push_back({&b, newRecord, c, nextDepthOrThrow(depth), entry.recordIndex});
        } else if (b.isRecursive) fixups_.push_back({&t, to, firstPointers_[entry.recordIndex]});
        else t.setSharedPointer(to, t.sharedPointer(firstPointers_[entry.recordIndex]));
        // A record whose class cannot hold itself lies on no cycle, so links to it are not kept.
        if (b.isRecursive) links_.push_back({currentRecord_, entry.recordIndex});
    }

    // Puts a new record into the pointer and returns the record's address. Numbers start at 1, as
    // firstPointers_ has one entry from the beginning, and 0 in an entry means that no record was
    // made yet. The pointer's address is kept, so it must not move later; readObjects sizes a list
    // once, before it reads the items.
    void* makeRecord(streamIndex::objectEntry& entry, const binding& b, const valueType& t, void* to) {
        constexpr std::size_t assumedRecordSize = 64;
        // A flat charge, whatever the size of the record's class.
        spendMemory(assumedRecordSize);
        entry.recordIndex = static_cast<std::int32_t>(firstPointers_.size());
        firstPointers_.push_back(to);
        t.setSharedPointer(to, b.info->table.makeSharedRecord());
        return t.elementAt(to, 0);
    }

    /// Records that can hold their own kind are shared last, when it is sure that none lies inside itself, however deep:
    /// such a one would never be freed. Kahn's topological sort: if any are left over, there is a cycle.
    void applyFixups() {
        // A cycle needs a further reference to a record of a recursive class that was already
        // made, and such a reference leaves a fixup.
        if (fixups_.empty()) return;
        // Sorted this way, the links of one record lie side by side and a binary search finds the
        // first.
        std::sort(links_.begin(), links_.end(), [](const link& a, const link& b) { return a.from < b.from; });
        std::vector<int> inDegree(firstPointers_.size()), depth(firstPointers_.size()), ready;
        for (const link& l : links_) ++inDegree[l.to];
        for (std::size_t i = 0; i < inDegree.size(); ++i)
            if (!inDegree[i]) ready.push_back(static_cast<int>(i));
        std::size_t doneCount = 0;
        // The links 0 to 1, 0 to 2 and 1 to 2 give the counts 0, 1 and 2. Taking 0 frees 1, taking
        // 1 frees 2, and all three are done. With 2 to 1 added, both keep a count of 1 after 0 is
        // taken, so the loop ends with one done.
        for (; !ready.empty(); ++doneCount) {
            const int from = ready.back();
            ready.pop_back();
            for (auto l = std::lower_bound(links_.begin(), links_.end(), from, [](const link& a, int f) { return a.from < f; });
                    l != links_.end() && l->from == from; ++l) {
                // While reading, a record's depth came from the first path to it. Here the longest
                // path counts, so that pointers set late fall under the limit too.
                depth[l->to] = std::max(depth[l->to], nextDepthOrThrow(depth[from]));
                if (!--inDegree[l->to]) ready.push_back(l->to);
            }
        }
        if (doneCount < inDegree.size()) throw formatError("a record inside itself");
        for (const fixup& f : fixups_) f.type->setSharedPointer(f.to, f.type->sharedPointer(f.firstPointer));
    }

    const binding& bindObjectHead(cursor& c, const valueType& t) { return bind(readObjectHead(c), t); }

    const classLayout& readObjectHead(cursor& c) {
        const auto kind = c.get<std::uint8_t>();
        if (kind < classWithId || kind > classWithTypes) throw formatError("an object of another kind than expected");
        return index_.readObjectHead(c, kind);
    }

    static int nextDepthOrThrow(int depth) {
        constexpr int deepest = 500;
        // A depth of 499 still gives 500; the next step throws.
        if (depth == deepest) throw formatError("records too deep inside each other");
        return depth + 1;
    }

    /// The object that begins here; afterwards the cursor stands behind it.
    void readObject(cursor& c, const valueType& t, void* to, int depth) {
        switch (t.kind) {
        case valueType::text: {
            if (c.get<std::uint8_t>() != objectString) throw formatError("an object of another kind than expected");
            // The id is not needed: text is copied wherever it is referred to, which is why its
            // length is charged each time.
            c.take(4);
            const auto letters = c.readPrefixedString();
            spendMemory(letters.size());
            *static_cast<std::string*>(to) = letters;
            break;
        }
        case valueType::enumeration: {  // an object around its number, whatever its class is called
            const auto& m = readObjectHead(c).members;
            if (m.size() != 1 || m[0].name != "value__" || m[0].kind != primitiveItem || m[0].primitive != int32)
                throw formatError("no enumeration");
            *static_cast<std::int32_t*>(to) = c.get<std::int32_t>();
            break;
        }
        case valueType::list:
        case valueType::booleanList: readList(t, to, c, nextDepthOrThrow(depth)); break;
        case valueType::record: {
            const binding& b = bindObjectHead(c, t);
            fill(b, to, c, nextDepthOrThrow(depth));
            break;
        }
        case valueType::shared: {  // inside another object, though others may refer to it too
            // The id follows the kind byte. A second cursor looks ahead at it, since
            // bindObjectHead needs c still at the head.
            auto& entry = index_.find(cursor{c.at + 1, c.end}.get<std::int32_t>());
            const binding& b = bindObjectHead(c, t);
            if (entry.recordIndex && b.isRecursive) throw formatError("a record inside itself");
            // An earlier reference may have made the record already. Its members are read here
            // even so, because that is what brings c behind the object.
            if (entry.recordIndex) t.setSharedPointer(to, t.sharedPointer(firstPointers_[entry.recordIndex]));
            else makeRecord(entry, b, t, to);
            // Links found among the members start from the inner record; afterwards the outer one
            // goes on with its own.
            const int outerRecord = std::exchange(currentRecord_, entry.recordIndex);
            if (b.isRecursive) links_.push_back({outerRecord, currentRecord_});
            fill(b, t.elementAt(to, 0), c, nextDepthOrThrow(depth));
            currentRecord_ = outerRecord;
            break;
        }
        default: throw formatError("an object in the place of " + std::string(t.name));
        }
    }

    // Reads the list's own object and then, with a second cursor, the array that it refers to, so
    // c ends behind the list object. A list of size 0 leaves the target as it was.
    void readList(const valueType& t, void* to, cursor& c, int depth) {
        const classLayout& listLayout = readObjectHead(c);
        if (!listLayout.name.starts_with(listClassPrefix)) throw formatError("a " + printable(listLayout.name) + " in the place of a list");
        std::int32_t itemsId = 0, size = 0;
        for (const auto& m : listLayout.members) {
            const bool isNumber = m.kind == primitiveItem && m.primitive == int32;
            if (m.name == "_items" && m.kind != primitiveItem) {
                const auto kind = c.get<std::uint8_t>();
                if (kind == memberReference) itemsId = c.get<std::int32_t>();
                else if (kind != objectNull) throw formatError("a list without items");
            } else if (m.name == "_size" && isNumber) size = c.get<std::int32_t>();
            else if (m.name == "_version" && isNumber) c.take(4);
            else throw formatError("a list with a strange " + printable(m.name));
        }
        if (size < 0 || (size && !itemsId)) throw formatError("a list without items");
        if (!size) return;
        cursor array = index_.cursorAt(index_.find(itemsId).offset);
        const auto kind = array.get<std::uint8_t>();
        if (kind != binaryArray && (kind < arrayOfPrimitives || kind > arrayOfStrings)) throw formatError("a list without items");
        array.take(4);
        const arrayHead a = readArrayHead(array, kind);
        // The array may have spare room: with a size of 3 and four items, three are read.
        if (size > a.length) throw formatError("a list that is longer than its items");
        // Charged before the list is resized, and again for each list that refers to the same
        // array.
        spendMemory(static_cast<std::size_t>(size) * t.element->size);
        if (a.elementKind == primitiveItem) readPrimitives(t, to, array, a.primitive, static_cast<std::size_t>(size));
        else readObjects(t, to, array, size, depth);
    }

    static void readPrimitives(const valueType& t, void* to, cursor& c, std::uint8_t primitive, std::size_t size) {
        const valueType& item = *t.element;
        if (!matchesType(primitive, item)) throw formatError("a list of other numbers than expected");
        if (t.kind == valueType::booleanList) {
            // This vector packs its flags into bits, which have no address to copy to, so they
            // pass through a bool one by one.
            auto& flags = *static_cast<std::vector<bool>*>(to);
            flags.resize(size);
            for (std::size_t i = 0; i < size; ++i) {
                bool b;
                readPrimitive(c, boolean, item, &b);
                flags[i] = b;
            }
        } else {
            t.resize(to, size);
            std::memcpy(t.elementAt(to, 0), c.take(size * item.size), size * item.size);
        }
    }

    // Reads the items in place. A single null is let through for text and inner lists, which stay
    // as resize made them, but refused for shared pointers.
    void readObjects(const valueType& t, void* to, cursor& c, std::int32_t size, int depth) {
        const valueType& item = *t.element;
        if (primitiveOf(item)) throw formatError("a list of objects in the place of one of numbers");
        t.resize(to, size);
        char* first = static_cast<char*>(t.elementAt(to, 0));
        for (std::int32_t i = 0; i < size; ++i) {
            // Looks through a copy of the cursor, because readValue has to read the kind itself.
            const auto kind = cursor(c).get<std::uint8_t>();
            if (kind == objectNulls || kind == objectNulls256) {
                ++c.at;
                const std::int32_t nullCount = kind == objectNulls ? c.get<std::int32_t>() : c.get<std::uint8_t>();
                if (item.kind != valueType::text) throw formatError("an empty place in a list");
                i += nullCount - 1;
            } else if (!readValue(c, item, first + static_cast<std::size_t>(i) * item.size, depth) && item.kind == valueType::shared)
                throw formatError("an empty place in a list");
        }
    }

    std::size_t memoryBudget_;
    streamIndex index_;
    std::vector<binding> bindings_;
    std::unordered_map<const classInfo*, bool> isRecursiveByClass_;
    std::vector<unfilledRecord> unfilledRecords_;
    std::vector<void*> firstPointers_{nullptr};  // by number: what first received a record; the first one holds all
    std::vector<link> links_;
    std::vector<fixup> fixups_;
    // 0 stands for whatever lies outside all shared records, such as a root held by value.
    int currentRecord_ = 0;  // the record that is being filled
};

}

// An empty text means success, and data then moves on to what the reader left. After an error data
// stays as it was, though the value may be filled in part. Exceptions other than formatError reach
// the caller.
std::string nrbf::read(std::string_view& data, const valueType& type, void* value) {
    std::string_view rest = data;
    try {
        reader(rest).run(type, value);
    } catch (const formatError& d) { return d.what(); }
    data = rest;
    return {};
}
