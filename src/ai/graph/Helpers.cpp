/*
 * Looks up members of an object by name and wraps them in functions that read, write or call them.
 * The class information yields a field's offset or an operation, and the returned functions keep
 * pointers into it, so it must outlive them. A getter is tied to one exact class and looks again
 * when it meets an instance of another; a setter for operations chooses the overload on each call.
 * A name that is not found gives an empty function, which the Build functions report and
 * findGetter() does not.
 */
#include "ai/graph/Helpers.h"
#include "platform/reflection/fieldValues.h"

namespace PlixModules::PlixCognet {

using reflection::valueType;

/// Enumerators keep their type, so that they can be shown by name.
static anyValue withEnumType(anyValue value, const valueType* type) {
    if (type && type->kind == valueType::enumeration) value.type = type;
    return value;
}

// Offsets count from the start of the complete object, which dynamic_cast to void* yields; its
// objectBase part may lie further in.
static void* memberAt(objectBase& instance, const reflection::field& f) {
    return static_cast<char*>(dynamic_cast<void*>(&instance)) + f.offset;
}

static void* subobjectAt(objectBase& instance, std::ptrdiff_t offset) {
    return static_cast<char*>(dynamic_cast<void*>(&instance)) + offset;
}

static std::string missingMessage(const char* kind, const std::string& name, const objectBase& object) {
    return std::string("Couldn't get ") + kind + " '" + name + "' on object '" + std::string(object.type().name) + "'";
}

// Tells two cases apart: operations of that name exist but none has the needed form, or there is
// no operation of that name at all.
static void reportMissing(const char* accessor, const std::string& name, const objectBase& object) {
    const std::string prefix = std::string("Couldn't get property ") + accessor + "! Make sure property ";
    logError(object.type().hasOperation(name) ? prefix + name + " has public " + accessor : missingMessage("property", name, object),
            &object);
}

Helpers::getter Helpers::findGetter(const classInfo& type, const std::string& propertyName) {
    // Looks up the getter for the instance's own class on each call. That getter then meets the
    // class it expects, so this goes only one step deep.
    const auto readFromOtherType = [propertyName](objectBase& instance) {  // there the member lies elsewhere, if at all
        const getter otherGetter = findGetter(instance.type(), propertyName);
        return otherGetter ? otherGetter(&instance) : anyValue();
    };
    if (const auto* const field = type.findField(propertyName))
        return [field, readFromOtherType, expectedType = &type](const ref<objectBase>& instance) {
            return !instance ? anyValue()
                    : &instance->type() == expectedType
                    ? withEnumType(reflection::read(*field->type, memberAt(*instance, *field)), field->type)
                    : readFromOtherType(*instance);
        };
    // This type matters only if it is an enumeration: withEnumType() then puts it on the value
    // that was read. With several setters the last one decides; with none the value stays as it
    // is.
    const valueType* setterType = nullptr;  // what can be set by the same name tells what is read
    for (const auto& o : type.overloads(propertyName))
        if (o.operation->parameterType) setterType = o.operation->parameterType;
    for (const auto& o : type.overloads(propertyName))
        if (!o.operation->parameterType)
            return [o, setterType, readFromOtherType, expectedType = &type](const ref<objectBase>& instance) {
                if (instance && &instance->type() != expectedType) return readFromOtherType(*instance);
                anyValue result;
                if (instance) o.operation->call(subobjectAt(*instance, o.baseOffset), {}, &result);
                return withEnumType(result, setterType);
            };
    return {};
}

Helpers::getter Helpers::BuildPropertyGetter(const ref<objectBase>& object, const std::string& propertyName) {
    if (!object) return {};
    const classInfo& type = object->type();
    getter found = findGetter(type, propertyName);
    if (!found) reportMissing("getter", propertyName, *object);
    return found;
}

Helpers::setter Helpers::BuildPropertySetter(const ref<objectBase>& object, const std::string& propertyName) {
    if (!object) return {};
    const classInfo& type = object->type();
    if (const auto* const field = type.findField(propertyName))
        return [field](const ref<objectBase>& instance, const anyValue& value) {
            if (instance && !reflection::write(*field->type, memberAt(*instance, *field), value))
                logError(std::string(field->name) + " holds " + std::string(field->type->name), instance.get());
        };
    const auto& overloads = type.overloads(propertyName);
    if (std::any_of(overloads.begin(), overloads.end(), [](const auto& o) { return o.operation->parameterType; }))
        return [propertyName](const ref<objectBase>& instance, const anyValue& value) {
            if (!instance) return;
            // The overload is chosen by the value at hand, so one setter serves operations that
            // take different types. The check of parameterType keeps an operation without an
            // argument from being called as a setter.
            const auto o = instance->type().findOperation(propertyName, value);
            if (o.operation && o.operation->parameterType) o.operation->call(subobjectAt(*instance, o.baseOffset), value, nullptr);
            else logError(propertyName + " takes another kind of value", instance.get());
        };
    reportMissing("setter", propertyName, *object);
    return {};
}

// Takes the first overload without an argument and drops what it returns.
Helpers::method Helpers::BuildCallMethodAction(const ref<objectBase>& object, const std::string& methodName) {
    if (!object) return {};
    for (const auto& o : object->type().overloads(methodName))
        if (!o.operation->parameterType)
            return [o](const ref<objectBase>& self) {
                if (self) o.operation->call(subobjectAt(*self, o.baseOffset), {}, nullptr);
            };
    logError(missingMessage("method", methodName, *object), object.get());
    return {};
}

}
