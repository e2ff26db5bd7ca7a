/*
 * Writes a value described by reflection types as a binary object stream and returns the bytes.
 * First it works out a plan for the type and the types inside it, which settles class names and
 * whether a library entry is needed. Then it works through a queue of objects: numbers,
 * enumerations and text go inline, while lists and records become references and are queued. The
 * queue holds addresses into the value, which must therefore stay unchanged until the end.
 */
#include "platform/storage/inside/nrbfFormat.h"
#include "platform/storage/nrbf.h"
#include <bit>

using namespace nrbf;
using reflection::valueType;
static_assert(std::endian::native == std::endian::little, "the format's numbers are copied as they stand");

namespace {

/// How one type is written, worked out once.
struct plan {
    const valueType* type;
    std::string name;                // of its class in the stream
    const plan* itemPlan = nullptr;  // of a list

    struct member {
        std::string_view name;
        std::uint32_t offset;
        const plan* typePlan;
    };

    std::vector<member> members;    // of a record
    // 0 means not described yet, which is free because ids begin at 1. It is mutable since the
    // plans are passed on as const.
    mutable int firstObjectId = 0;  // the object that carried the class's description; later ones refer to it

    bool isList() const { return type->kind == valueType::list || type->kind == valueType::booleanList; }

    bool isPrimitive() const { return primitiveOf(*type) != noPrimitive; }
};

class writer {
public:
    std::string run(const valueType& type, const void* value) {
        // Comes before any output, because planOf finds out whether the library entry is needed.
        const plan& root = planOf(type);
        // The header names the root's id before it is handed out: nextId_ is still 1, and the next
        // line takes it. A library then gets 2.
        put(streamHeader), put(nextId_), put(-1), put(1), put(0);
        unwrittenObjects_.push_back({&root, value, nextId_++, false});
        if (usesLibrary_) {
            libraryId_ = nextId_++;
            put(binaryLibrary), put(libraryId_), putPrefixedString(ownLibrary);
        }
        for (std::size_t i = 0; i < unwrittenObjects_.size(); ++i) {
            const object o = unwrittenObjects_[i];  // the list grows below
            if (o.isItemArray) putItems(*o.typePlan, o.value, o.id);
            else if (o.typePlan->isList()) putList(*o.typePlan, o.value, o.id);
            else putRecord(*o.typePlan, o.value, o.id);
        }
        put(messageEnd);
        // The buffer grows ahead of its use; this cuts off the rest.
        out_.resize(used_);
        // A member is not moved on return by itself, so without this the bytes would be copied.
        return std::move(out_);
    }

private:
    struct object {
        const plan* typePlan;
        const void* value;
        int id;
        bool isItemArray;
    };

    // A plan enters the map before its fields are walked, so a class that holds itself finds its
    // own plan and the recursion ends. Plans lie on the heap, so pointers to them hold while the
    // map grows.
    const plan& planOf(const valueType& t) {
        auto& known = plans_[&t];
        if (known) return *known;
        plan& p = *(known = std::make_unique<plan>());
        p.type = &t;
        switch (t.kind) {
        case valueType::boolean: p.name = "System.Boolean"; break;
        case valueType::integer: p.name = "System.Int32"; break;
        case valueType::real: p.name = "System.Single"; break;
        case valueType::integer64: p.name = "System.DateTime"; break;  // the only 64-bit integers in records are points in time
        case valueType::text: p.name = "System.String"; break;
        case valueType::enumeration:
            p.name = classNameInStream(t.name);
            usesLibrary_ = true;
            break;
        case valueType::list:
        case valueType::booleanList: {
            const plan& itemPlan = planOf(*t.element);
            // Chooses the library named behind the item type: a list of text or numbers takes
            // systemLibrary, a list of records or enumerations ownLibrary.
            const bool isOwnType = !itemPlan.isPrimitive() && !itemPlan.isList() && itemPlan.type->kind != valueType::text;
            p.itemPlan = &itemPlan;
            p.name = std::string(listClassPrefix)
                             .append(itemPlan.name)
                             .append(", ")
                             .append(isOwnType ? ownLibrary : systemLibrary)
                             .append("]]");
            break;
        }
        case valueType::record:
        case valueType::shared:
            // Set before the fields are walked, because a field that is a list of this class
            // builds its name from it.
            p.name = classNameInStream(t.name);
            usesLibrary_ = true;
            for (const auto& f : findClass(t.name)->fields) p.members.push_back({f.name, f.offset, &planOf(*f.type)});
            break;
        default: throw std::logic_error("a stream cannot hold " + std::string(t.name));
        }
        return p;
    }

    // Bytes.
    char* appendSpace(std::size_t bytes) {
        // At least doubling keeps moves rare; a first call for 4 bytes makes room for 4,100.
        // Growing may move the bytes, so a returned address holds until the next call.
        if (out_.size() - used_ < bytes) out_.resize(std::max(out_.size() * 2, used_ + bytes + 4096));
        return out_.data() + std::exchange(used_, used_ + bytes);
    }

    template <class T>
    void put(T value) {
        std::memcpy(appendSpace(sizeof value), &value, sizeof value);
    }

    void putPrefixedString(std::string_view s) {
        // Five bytes hold any length below 2 to the power of 35, at seven bits each. Setting used_
        // at the end gives back those not needed.
        char* to = appendSpace(s.size() + 5);
        std::size_t length = s.size();
        // The lowest seven bits go first, with the top bit set while more follow: 300 is 2 times
        // 128 plus 44, so it becomes 172 and 2.
        for (; length > 127; length >>= 7) *to++ = static_cast<char>(length | 128);
        *to++ = static_cast<char>(length);
        std::memcpy(to, s.data(), s.size());
        used_ = to + s.size() - out_.data();
    }

    void putText(const void* text) {
        const auto& s = *static_cast<const std::string*>(text);
        // Takes no id; on a null the reader leaves its string as it is.
        if (s.empty()) return put(objectNull);
        put(objectString), put(nextId_++), putPrefixedString(s);
    }

    // Classes.
    static itemKind itemKindOf(const plan& p) {
        return p.isPrimitive() ? primitiveItem : p.type->kind == valueType::text ? stringItem : p.isList() ? systemClassItem : classItem;
    }

    // Writes what has to follow a kind: the number's type, or a class name with the library id
    // behind it for classItem. Text needs nothing more.
    void putKindDetails(const plan& p, const char* suffix = "") {
        const itemKind k = itemKindOf(p);
        if (k == primitiveItem) put(primitiveOf(*p.type));
        if (k == systemClassItem || k == classItem) putPrefixedString(p.name + suffix);
        if (k == classItem) put(libraryId_);
    }

    /// True when the description has to follow.
    bool beginObject(const plan& p, int id, int memberCount) {
        // Later objects name the first one in place of a description. Its id is noted on writing,
        // not on queueing, so the description stands earlier in the stream.
        if (p.firstObjectId) return put(classWithId), put(id), put(p.firstObjectId), false;
        p.firstObjectId = id;
        put(p.isList() ? systemClassWithTypes : classWithTypes), put(id), putPrefixedString(p.name), put(memberCount);
        return true;
    }

    // Objects.
    void putList(const plan& p, const void* value, int id) {
        if (beginObject(p, id, 3)) {
            putPrefixedString("_items"), putPrefixedString("_size"), putPrefixedString("_version");
            const itemKind k = itemKindOf(*p.itemPlan);
            // The kind for the items is that of an array: numbers and text have their own, while
            // other items keep theirs and get brackets behind the class name.
            put(k == primitiveItem ? primitiveArrayItem : k == stringItem ? stringArrayItem : k), put(primitiveItem), put(primitiveItem);
            putKindDetails(*p.itemPlan, k == primitiveItem ? "" : "[]");
            put(int32), put(int32);
        }
        const int size = static_cast<int>(itemCount(p, value));
        // The second size fills _version, which the reader passes over.
        put(memberReference), put(nextId_), put(size), put(size);
        // Queues the same list again, now as its array, under the id just written.
        unwrittenObjects_.push_back({&p, value, nextId_++, true});
    }

    static std::size_t itemCount(const plan& p, const void* value) {
        return p.type->kind == valueType::booleanList ? static_cast<const std::vector<bool>*>(value)->size() : p.type->count(value);
    }

    void putItems(const plan& list, const void* value, int id) {
        const plan& itemPlan = *list.itemPlan;
        const std::size_t count = itemCount(list, value);
        const int length = static_cast<int>(count);
        const itemKind k = itemKindOf(itemPlan);
        if (k == primitiveItem) {
            put(arrayOfPrimitives), put(id), put(length), put(primitiveOf(*itemPlan.type));
            // Packed flags cannot be copied as bytes, so each is put singly. Other numbers go in
            // one piece, unless the list is empty and has no first item.
            if (list.type->kind == valueType::booleanList)
                for (const bool b : *static_cast<const std::vector<bool>*>(value)) put(b);
            else if (count)
                std::memcpy(appendSpace(count * itemPlan.type->size), list.type->elementAt(const_cast<void*>(value), 0),
                        count * itemPlan.type->size);
            return;
        }
        if (k == stringItem) put(arrayOfStrings), put(id), put(length);
        else put(binaryArray), put(id), put(std::uint8_t(0)), put(1), put(length), put(k), putKindDetails(itemPlan);
        if (!count) return;
        const char* first = static_cast<const char*>(list.type->elementAt(const_cast<void*>(value), 0));
        for (std::size_t i = 0; i < count; ++i) putValue(itemPlan, first + i * itemPlan.type->size);
    }

    void putRecord(const plan& p, const void* value, int id) {
        if (beginObject(p, id, static_cast<int>(p.members.size()))) {
            // Names, kinds and details go in three passes, because the format groups them so. The
            // values follow in the same member order.
            for (auto& m : p.members) putPrefixedString(m.name);
            for (auto& m : p.members) put(itemKindOf(*m.typePlan));
            for (auto& m : p.members) putKindDetails(*m.typePlan);
            put(libraryId_);
        }
        for (auto& m : p.members) putValue(*m.typePlan, static_cast<const char*>(value) + m.offset);
    }

    void putValue(const plan& p, const void* value) {
        switch (p.type->kind) {
        case valueType::boolean: return put(*static_cast<const bool*>(value));
        case valueType::integer:
        case valueType::real: return put(*static_cast<const std::int32_t*>(value));
        case valueType::integer64: return put(*static_cast<const std::int64_t*>(value));
        case valueType::text: return putText(value);
        case valueType::enumeration:  // an object around its number
            // Written in place, but with an id, since later enumerations of this type refer to the
            // first one's description.
            if (beginObject(p, nextId_++, 1)) putPrefixedString("value__"), put(primitiveItem), put(int32), put(libraryId_);
            return put(*static_cast<const std::int32_t*>(value));
        case valueType::shared: return putShared(p, value);
        // Lists and records held by value wait in the queue, so deep nesting needs no deep calls.
        default: put(memberReference), put(nextId_); unwrittenObjects_.push_back({&p, value, nextId_++, false});
        }
    }

    void putShared(const plan& p, const void* value) {
        const void* record = p.type->elementAt(const_cast<void*>(value), 0);
        if (!record) return put(objectNull);
        put(memberReference);
        // With a single owner the count is 2, and the map is spared. With two fields it is 3: the
        // first stores its id, say 7, and the second writes 7 again without queueing the record.
        if (p.type->sharedPointer(value).use_count() > 2) {  // this field, the returned copy, and another field that shares the record
            const auto [known, isNew] = sharedIds_.emplace(record, nextId_);
            if (!isNew) return put(known->second);
        }
        put(nextId_);
        unwrittenObjects_.push_back({&p, record, nextId_++, false});
    }

    std::string out_;
    std::size_t used_ = 0;
    int nextId_ = 1, libraryId_ = 0;
    bool usesLibrary_ = false;
    std::vector<object> unwrittenObjects_;
    std::unordered_map<const valueType*, std::unique_ptr<plan>> plans_;
    std::unordered_map<const void*, int> sharedIds_;
};

}

// Each call has a new writer, because ids and the descriptions noted in the plans belong to one
// stream.
std::string nrbf::write(const valueType& type, const void* value) { return writer().run(type, value); }
