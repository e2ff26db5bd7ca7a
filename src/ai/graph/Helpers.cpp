#include "ai/graph/Helpers.h"

namespace PlixModules::PlixCognet {

using reflection::valueType;

/// States keep their type, so that they can be told by their names.
static argument withType(argument value, const valueType* type) {
    if (type && type->kind == valueType::enumeration) value.type = type;
    return value;
}
static argument read(const valueType& type, const void* from) {
    switch (type.kind) {
    case valueType::boolean: return *static_cast<const bool*>(from);
    case valueType::integer: case valueType::enumeration: return withType(*static_cast<const int*>(from), &type);
    case valueType::real: return *static_cast<const float*>(from);
    case valueType::text: return *static_cast<const std::string*>(from);
    case valueType::vector3: return *static_cast<const vector3*>(from);
    case valueType::reference: return ref<entity>(entityAt(static_cast<const refBase*>(from)->id));
    default: return {};
    }
}
static bool write(const valueType& type, void* to, const argument& value) {
    switch (type.kind) {
    case valueType::boolean: if (value.kind == argument::boolean) return *static_cast<bool*>(to) = value.b, true; break;
    case valueType::integer: case valueType::enumeration: if (value.kind == argument::integer) return *static_cast<int*>(to) = value.i, true; break;
    case valueType::real: if (value.kind == argument::real || value.kind == argument::integer) return *static_cast<float*>(to) = value.number(), true; break;
    case valueType::text: if (value.kind == argument::text) return *static_cast<std::string*>(to) = value.s, true; break;
    case valueType::vector3: if (value.kind == argument::vector) return *static_cast<vector3*>(to) = value.v, true; break;
    default: break;
    }
    return false;
}
static void* place(entity& of, const reflection::field& f) { return static_cast<char*>(dynamic_cast<void*>(&of)) + f.offset; }
static void* place(entity& of, std::ptrdiff_t offset) { return static_cast<char*>(dynamic_cast<void*>(&of)) + offset; }
static std::string missing(const char* what, const std::string& name, const entity& on) {
    return std::string("Couldn't get ") + what + " '" + name + "' on object '" + std::string(on.type().name) + "'";
}
static void tellMissing(const char* way, const std::string& name, const entity& on) {
    const std::string begin = std::string("Couldn't get property ") + way + "! Make sure property ";
    logError(on.type().hasOperation(name) ? begin + name + " has public " + way : missing("property", name, on), &on);
}

Helpers::getter Helpers::getterOf(const classInfo& type, const std::string& propertyName) {
    const auto ofOther = [propertyName](entity& of) {                  // there the member lies elsewhere, if at all
        const getter its = getterOf(of.type(), propertyName);
        return its ? its(&of) : argument();
    };
    if (const auto* const field = type.findField(propertyName)) return [field, ofOther, like = &type](const ref<entity>& of) {
        return !of ? argument() : &of->type() == like ? read(*field->type, place(*of, *field)) : ofOther(*of);
    };
    const valueType* state = nullptr;          // what can be set by the same name tells what is read
    for (const auto& o : type.overloads(propertyName)) if (o.act->takes) state = o.act->takes;
    for (const auto& o : type.overloads(propertyName)) if (!o.act->takes) return [o, state, ofOther, like = &type](const ref<entity>& of) {
        if (of && &of->type() != like) return ofOther(*of);
        argument result;
        if (of) o.act->call(place(*of, o.offset), {}, &result);
        return withType(result, state);
    };
    return {};
}
Helpers::getter Helpers::BuildPropertyGetter(const ref<entity>& object, const std::string& propertyName) {
    if (!object) return {};
    const classInfo& type = object->type();
    getter found = getterOf(type, propertyName);
    if (!found) tellMissing("getter", propertyName, *object);
    return found;
}
Helpers::setter Helpers::BuildPropertySetter(const ref<entity>& object, const std::string& propertyName) {
    if (!object) return {};
    const classInfo& type = object->type();
    if (const auto* const field = type.findField(propertyName)) return [field](const ref<entity>& of, const argument& value) {
        if (of && !write(*field->type, place(*of, *field), value)) logError(std::string(field->name) + " holds " + std::string(field->type->name), of.get());
    };
    const auto& ways = type.overloads(propertyName);
    if (std::any_of(ways.begin(), ways.end(), [](const auto& o) { return o.act->takes; })) return [propertyName](const ref<entity>& of, const argument& value) {
        if (!of) return;
        const auto o = of->type().findOperation(propertyName, value);
        if (o.act && o.act->takes) o.act->call(place(*of, o.offset), value, nullptr);
        else logError(propertyName + " takes another kind of value", of.get());
    };
    tellMissing("setter", propertyName, *object);
    return {};
}
Helpers::method Helpers::BuildCallMethodAction(const ref<entity>& object, const std::string& methodName) {
    if (!object) return {};
    for (const auto& o : object->type().overloads(methodName)) if (!o.act->takes) return [o](const ref<entity>& on) { if (on) o.act->call(place(*on, o.offset), {}, nullptr); };
    logError(missing("method", methodName, *object), object.get());
    return {};
}

}
