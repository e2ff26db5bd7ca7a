#include "platform/reflection/fieldValues.h"
#include "platform/reflection/allClasses.h"
#include "platform/reflection/event.h"

using namespace reflection;

void copyValue(const valueType& t, const void* from, void* to, copyMap& m) {
    const auto findCopy = [&m](const refBase& r) {
        const auto i = m.copiesBySlot.find(r.id.slot);
        return r.isAlive() && i != m.copiesBySlot.end() ? i->second : nullptr;
    };
    switch (t.kind) {
    case valueType::text: *static_cast<std::string*>(to) = *static_cast<const std::string*>(from); break;
    case valueType::booleanList: *static_cast<std::vector<bool>*>(to) = *static_cast<const std::vector<bool>*>(from); break;
    case valueType::record: copyFields(*findClass(t.name), from, to, m); break;
    case valueType::list: {
        const std::size_t n = t.count(from);
        t.resize(to, n);
        for (std::size_t i = 0; i < n; ++i) copyValue(*t.element, t.elementAt(const_cast<void*>(from), i), t.elementAt(to, i), m);
        break;
    }
    case valueType::shared: {
        void* original = t.elementAt(const_cast<void*>(from), 0);
        if (!original) {
            t.setSharedPointer(to, nullptr);
            break;
        }
        auto& knownCopy = m.recordCopies[original];
        const classInfo& c = *findClass(t.name);
        const bool isNewRecord = !knownCopy;
        if (isNewRecord) knownCopy = c.table.makeSharedRecord();
        const auto copied = knownCopy;  // the map may grow below
        t.setSharedPointer(to, copied);
        if (isNewRecord) copyFields(c, original, copied.get(), m);
        break;
    }
    case valueType::reference: {
        auto& r = *static_cast<refBase*>(to) = *static_cast<const refBase*>(from);
        if (objectBase* copy = findCopy(r)) r.pointer = castByName(copy, t.name), r.id = copy->id();
        break;
    }
    case valueType::event: {
        auto list = static_cast<const eventBase*>(from)->listeners();
        for (binding& b : list)
            for (ref<objectBase>* r : {&b.target, &b.fixedArgument.asObject})
                if (objectBase* copy = findCopy(*r)) *r = copy;
        static_cast<eventBase*>(to)->assign(std::move(list));
        break;
    }
    default: std::memcpy(to, from, t.size);
    }
}

void copyFields(const classInfo& c, const void* from, void* to, copyMap& m) {
    for (const field& f : c.fields) copyValue(*f.type, static_cast<const char*>(from) + f.offset, static_cast<char*>(to) + f.offset, m);
}

anyValue reflection::read(const valueType& type, const void* from) {
    switch (type.kind) {
    case valueType::boolean: return *static_cast<const bool*>(from);
    case valueType::integer:
    case valueType::enumeration: return *static_cast<const int*>(from);
    case valueType::real: return *static_cast<const float*>(from);
    case valueType::text: return *static_cast<const std::string*>(from);
    case valueType::vector3: return *static_cast<const ::vector3*>(from);
    case valueType::reference: return ref<objectBase>(resolve(static_cast<const refBase*>(from)->id));
    default: return {};
    }
}

bool reflection::write(const valueType& type, void* to, const anyValue& value) {
    if (conversionQuality(&type, value) < 3) return false;
    switch (type.kind) {
    case valueType::boolean: *static_cast<bool*>(to) = value.asBool; return true;
    case valueType::integer:
    case valueType::enumeration: *static_cast<int*>(to) = value.asInt; return true;
    case valueType::real: *static_cast<float*>(to) = value.number(); return true;
    case valueType::text: *static_cast<std::string*>(to) = value.asText; return true;
    case valueType::vector3: *static_cast<::vector3*>(to) = value.asVector; return true;
    default: return false;
    }
}
