/*
 * Answers questions about the program's classes from their reflection tables: finds them by name
 * or by base, makes objects of them, lists their fields and copies fields between objects.
 * Searches run over the list of all classes and keep its order. Sub-type searches build on the
 * search for derived types and then sift its result by directly listed bases, which serve as
 * marks. Results are pointers to the class and field descriptions, not copies. A small text helper
 * cuts out what stands between two tags.
 */
#include "ai/support/tools/ReflectionHelper.h"
#include "platform/reflection/allClasses.h"
#include "platform/reflection/fieldValues.h"

namespace PlixModules::PlixUtilities::Reflection {

using reflection::field;
using reflection::valueType;
ReflectionHelper::ReflectionSearchIgnoreAttribute::~ReflectionSearchIgnoreAttribute() = default;

// A class with neither maker, such as an abstract one, can be found by name but not created.
static bool isInstantiable(const classInfo& type) { return type.table.makeObject || type.table.makeRecord; }

static bool derivesDirectly(const classInfo& type, std::string_view base) {
    // Looks at the class's own list only. A mark that a parent carries does not count for its
    // children.
    return std::any_of(type.table.bases, type.table.bases + type.table.baseCount,
            [&](const reflection::baseClass& b) { return b.name == base; });
}

template <class F>
static ReflectionHelper::types findTypes(F&& matches) {
    ReflectionHelper::types found;
    for (const classInfo* type : ReflectionHelper::GetTypesFromAllAssemblies())
        if (matches(*type)) found.push_back(type);
    return found;
}

// "a::b" gives "b". Without a colon `rfind` returns `npos`, and adding 1 wraps it to 0, which
// leaves the whole name.
static std::string_view simpleName(const classInfo& type) { return type.name.substr(type.name.rfind(':') + 1); }

ReflectionHelper::types ReflectionHelper::GetTypesFromAllAssemblies() { return allClasses(); }

const classInfo* ReflectionHelper::GetTypeByName(std::string_view wantedName) {
    return GetTypeByName(wantedName, GetTypesFromAllAssemblies());
}

const classInfo* ReflectionHelper::GetTypeByName(std::string_view wantedName, const types& among) {
    // The wanted name must come without its namespace, as one with a colon can never match. If two
    // namespaces share a simple name, the first in the list wins.
    const auto at = std::find_if(among.begin(), among.end(), [&](const classInfo* type) { return simpleName(*type) == wantedName; });
    return at == among.end() ? nullptr : *at;
}

std::shared_ptr<void> ReflectionHelper::CreateObjectFromName(std::string_view className) {
    const classInfo* const type = GetTypeByName(className);
    // An unknown name and a class that cannot be made end in the same exception, so the result
    // needs no check for a missing class.
    if (!type || !isInstantiable(*type)) throw std::invalid_argument("no class that can be made is called " + std::string(className));
    if (type->table.makeRecord) return type->table.makeSharedRecord();
    const shared<objectBase> created(type->table.makeObject());
    // Shares ownership with `created` but points to the start of the complete object, where its
    // `objectBase` part need not lie. The caller must therefore cast the result to the created
    // class itself, not to a base.
    return {created, dynamic_cast<void*>(created.get())};
}

ReflectionHelper::types ReflectionHelper::GetDerivedTypes(const classInfo& base) {
    // Leaves out the base itself and whatever cannot be made, so abstract classes in between are
    // missing while their concrete children are there.
    return findTypes([&](const classInfo& type) { return &type != &base && isInstantiable(type) && type.is(base); });
}

// An abstract class that lists a base is not taken for an interface.
static bool isInterface(const classInfo& type) { return !isInstantiable(type) && !type.table.baseCount; }

ReflectionHelper::types ReflectionHelper::getSubTypes(const classInfo& base) {
    // For an interface the answer is empty even if classes implement it; `GetDerivedTypes` does
    // list those.
    if (isInterface(base)) return {};
    auto found = GetDerivedTypes(base);
    // Only classes that list the ignore mark themselves drop out; a child of such a class stays
    // in.
    std::erase_if(found, [](const classInfo* type) { return derivesDirectly(*type, classOf<ReflectionSearchIgnoreAttribute>().name); });
    return found;
}

ReflectionHelper::types ReflectionHelper::getSubTypes(const classInfo& base, const classInfo& attribute) {
    auto found = getSubTypes(base);
    // Works on the sifted list, so a class that carries both this attribute and the ignore mark is
    // still left out.
    std::erase_if(found, [&](const classInfo* type) { return !derivesDirectly(*type, attribute.name); });
    return found;
}

// Climbs from base to base by name until one fits. The class's own name is not compared, so a type
// does not count as derived from itself.
bool ReflectionHelper::IsAssignableToGenericType(const classInfo& type, std::string_view genericName) {
    const auto end = type.table.bases + type.table.baseCount;
    return std::any_of(type.table.bases, end, [&](const reflection::baseClass& b) {
        // A name that fits needs no lookup, so a base matches even if `findClass` does not know
        // it. An unknown base with another name just ends that branch.
        const classInfo* const base = b.name == genericName ? nullptr : findClass(b.name);
        return b.name == genericName || (base && IsAssignableToGenericType(*base, genericName));
    });
}

ReflectionHelper::types ReflectionHelper::GetDerivedGenericTypes(std::string_view genericName) {
    // Unlike `GetDerivedTypes`, this also returns classes that cannot be made.
    return findTypes([&](const classInfo& type) { return IsAssignableToGenericType(type, genericName); });
}

std::string ReflectionHelper::ExtractString(const std::string& text, const std::string& tag) {
    // The 2 stands for the angle brackets: in "<b>hi</b>" the opening tag is at 0, so the content
    // starts at 0 + 1 + 2 = 3. If there is no opening tag this sum is meaningless, but then it is
    // not used.
    const auto openingTag = text.find("<" + tag + ">"), from = openingTag + tag.size() + 2;
    const auto closingTag = openingTag == text.npos ? text.npos : text.find("</" + tag + ">", from);
    // With the closing tag at 5, the example gives 2 characters from 3: "hi". The first closing
    // tag ends the content, so a nested tag of the same name cuts it short. A missing tag and
    // empty content both give "".
    return closingTag == text.npos ? "" : text.substr(from, closingTag - from);
}

// Fields

static bool isSameType(const valueType& a, const valueType& b) {
    if (a.kind != b.kind || a.name != b.name) return false;
    // Element types are compared down through all levels, but only if both sides have one.
    return !a.element || !b.element || isSameType(*a.element, *b.element);
}

// Goes by the target's fields, so the two classes need not be related: a field is copied if the
// source has one of the same name and type, and is otherwise left as it was. Neither reference may
// be null, as both are used at once.
void ReflectionHelper::CopyFields(const ref<objectBase>& source, const ref<objectBase>& target, bool logAssignments) {
    const classInfo &sourceType = source->type(), &targetType = target->type();
    copyMap copies;
    for (const field& toField : targetType.fields) {
        const field* const fromField = sourceType.findField(toField.name);
        if (!fromField || !isSameType(*fromField->type, *toField.type)) continue;
        // Offsets count from the start of the complete object, which the cast to `void*` finds;
        // the address of the `objectBase` part could differ.
        copyValue(*toField.type, static_cast<const char*>(dynamic_cast<const void*>(source.get())) + fromField->offset,
                static_cast<char*>(dynamic_cast<void*>(target.get())) + toField.offset, copies);
        if (logAssignments)
            logInformation("Copied field " + std::string(toField.name) + " from " + source->label() + " to " + target->label(),
                    target.get());
    }
}

ReflectionHelper::fields ReflectionHelper::getSerializedFields(const classInfo& type) { return getSerializedFields(type, nullptr); }

ReflectionHelper::fields ReflectionHelper::getSerializedFields(const classInfo& type, const classInfo* excludedBase) {
    fields found;
    for (const field& f : type.fields)
        if (!excludedBase || !excludedBase->findField(f.name)) found.push_back(&f);
    return found;
}

ReflectionHelper::fields ReflectionHelper::getFieldsOfType(const classInfo& classType, std::string_view fieldType) {
    // Null if the wanted type is no known class, such as a plain number; then only an equal name
    // counts.
    const classInfo* const wanted = findClass(fieldType);
    fields found;
    for (const field& f : classType.fields) {
        const classInfo* const fieldClass =
                f.type->kind == valueType::reference || f.type->kind == valueType::record || f.type->kind == valueType::shared
                ? findClass(f.type->name)
                : nullptr;
        // Takes in fields of derived classes too: asking for a base also finds a reference to one
        // of its children.
        if (f.type->name == fieldType || (fieldClass && wanted && fieldClass->is(*wanted))) found.push_back(&f);
    }
    return found;
}

}
