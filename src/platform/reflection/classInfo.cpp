#include "platform/reflection/allClasses.h"
#include "platform/math/text.h"
#include <algorithm>

using namespace reflection;

// never destroyed
static std::vector<const classTable*>& tables() {
    static auto& t = *new std::vector<const classTable*>;
    return t;
}

tableRegistration::tableRegistration(const classTable* t, int count) {
    for (int i = 0; i < count; ++i) tables().push_back(t + i);
}

const classInfo* findClass(std::string_view name) {
    static auto& classes = *new std::unordered_map<std::string_view, const classInfo*>;
    static auto& byName = *new std::unordered_map<std::string_view, const classTable*>;
    static std::size_t indexedCount = 0;
    for (; indexedCount < tables().size(); ++indexedCount) {
        const std::string_view fullName = tables()[indexedCount]->name;
        byName[fullName] = tables()[indexedCount];
        const auto cut = fullName.rfind("::");
        if (cut == fullName.npos) continue;
        // a class with that whole name keeps it; else the one that can be made gets it
        const classTable*& shortNameOwner = byName[fullName.substr(cut + 2)];
        if (!shortNameOwner
                || (!shortNameOwner->makeObject && tables()[indexedCount]->makeObject && shortNameOwner->name.find("::") != fullName.npos))
            shortNameOwner = tables()[indexedCount];
    }
    const auto t = byName.find(name);
    if (t == byName.end()) return nullptr;
    if (const auto i = classes.find(t->second->name); i != classes.end()) return i->second;
    return classes[t->second->name] = new classInfo(*t->second);
}

const classInfo& requireClass(std::string_view name) {
    const classInfo* c = findClass(name);
    if (!c) throw std::logic_error("no table for " + std::string(name) + ": is its header in a folder that the build reads?");
    return *c;
}

classInfo::classInfo(const classTable& t) : name(t.name), table(t), overriddenCallbacks(t.overriddenCallbacks) {
    baseOffsets_[this] = 0;
    for (int b = 0; b < t.baseCount; ++b) {
        const classInfo* base = findClass(t.bases[b].name);
        if (!base) continue;  // a class of a library
        const std::ptrdiff_t baseOffset = t.bases[b].offset();
        for (field f : base->fields) {
            f.offset = static_cast<std::uint32_t>(f.offset + baseOffset);
            fields.push_back(f);
        }
        for (auto& [n, list] : base->operations_)
            for (auto [inherited, offset] : list) operations_[n].push_back({inherited, offset + baseOffset});
        for (auto [c, offset] : base->baseOffsets_) baseOffsets_[c] = offset + baseOffset;
        overriddenCallbacks |= base->overriddenCallbacks;
    }
    fields.insert(fields.end(), t.fields, t.fields + t.fieldCount);
    for (int i = 0; i < t.operationCount; ++i) {  // an override replaces what it overrides
        auto& list = operations_[t.operations[i].name];
        std::erase_if(list, [&](auto& o) { return o.operation->parameterType == t.operations[i].parameterType; });
        list.insert(list.begin(), {t.operations + i, 0});
    }
}

const field* classInfo::findField(std::string_view n) const {
    // the derived class's own first
    for (std::size_t i = fields.size(); i--;)
        if (fields[i].name == n) return &fields[i];
    return nullptr;
}

int conversionQuality(const valueType* parameterType, const anyValue& a) {
    if (!parameterType) return a.kind == anyValue::none ? 4 : 1;  // an argument that nobody takes is dropped
    switch (parameterType->kind) {
    case valueType::boolean: return a.kind == anyValue::boolean ? 4 : a.kind == anyValue::integer ? 2 : 0;
    case valueType::integer:
    case valueType::enumeration: return a.kind == anyValue::integer ? 4 : a.kind == anyValue::real ? 2 : 0;
    case valueType::real: return a.kind == anyValue::real ? 4 : a.kind == anyValue::integer ? 3 : 0;
    case valueType::text: return a.kind == anyValue::text ? 4 : 0;
    case valueType::vector3: return a.kind == anyValue::vector ? 4 : 0;
    case valueType::reference:
        return a.kind == anyValue::reference && (!a.asObject || castByName(a.asObject.get(), parameterType->name)) ? 4 : 0;
    default: return a.kind == anyValue::other && a.type == parameterType ? 4 : 0;
    }
}

classInfo::boundOperation classInfo::findOperation(std::string_view n, const anyValue& a) const {
    boundOperation best;
    const auto i = operations_.find(n);
    if (i == operations_.end()) return best;
    int bestQuality = 0;
    for (auto& o : i->second)
        if (const int quality = conversionQuality(o.operation->parameterType, a); quality > bestQuality) bestQuality = quality, best = o;
    return best;
}

const std::vector<classInfo::boundOperation>& classInfo::overloads(std::string_view n) const {
    static const std::vector<boundOperation> none;
    const auto i = operations_.find(n);
    return i == operations_.end() ? none : i->second;
}

std::vector<std::string_view> classInfo::operationNames() const {
    std::vector<std::string_view> names;
    for (auto& [n, list] : operations_) names.push_back(n);
    std::sort(names.begin(), names.end());
    return names;
}

const std::vector<const classInfo*>& classInfo::concreteClasses() const {
    if (cachedTableCount_ != tables().size()) {
        concreteClasses_.clear();
        for (const classTable* t : tables())
            if (t->makeObject)
                if (const classInfo* c = findClass(t->name); c->is(*this)) concreteClasses_.push_back(c);
        cachedTableCount_ = tables().size();
    }
    return concreteClasses_;
}

std::vector<const classInfo*> allClasses() {
    std::vector<const classInfo*> all;
    for (const classTable* t : tables()) all.push_back(findClass(t->name));
    return all;
}

std::vector<const classInfo*> classesOverriding(std::uint64_t callbackBits) {
    std::vector<const classInfo*> all = allClasses();
    std::erase_if(all, [=](const classInfo* c) { return !(c->overriddenCallbacks & callbackBits); });
    return all;
}

std::vector<std::string_view> concreteClassNames() {
    std::vector<std::string_view> names;
    for (const classTable* t : tables())
        if (t->makeObject) names.push_back(t->name.substr(t->name.rfind(':') + 1));
    return names;
}

/// By Levenshtein distance, of whose table one row is kept.
std::string similarName(std::string_view wrong, const std::vector<std::string_view>& known) {
    const std::string a = lowerCase(wrong), pathEnd = "/" + a.substr(a.rfind('/') + 1);
    std::pair bestRank{true, a.size() / 3 + 1};  // more changes than that are no slip of the pen, unless only the folder is wrong
    std::string_view best;
    std::vector<std::size_t> row;
    for (std::string_view name : known) {
        const std::string b = lowerCase(name);
        row.resize(b.size() + 1);
        for (std::size_t j = 0; j <= b.size(); ++j) row[j] = j;
        for (std::size_t i = 0; i < a.size(); ++i) {
            std::size_t diagonal = row[0]++;
            for (std::size_t j = 0; j < b.size(); ++j) {
                const std::size_t substitutionCost = diagonal + (a[i] != b[j]);
                diagonal = row[j + 1];
                row[j + 1] = std::min({substitutionCost, row[j] + 1, row[j + 1] + 1});
            }
        }
        const std::pair rank{!b.ends_with(pathEnd), row.back()};
        if (rank < bestRank || (rank == bestRank && best.empty())) bestRank = rank, best = name;
    }
    return std::string(best);
}
