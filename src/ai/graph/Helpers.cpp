#include "ai/graph/Helpers.h"
#include "platform/reflection/copy.h"

namespace PlixModules::PlixCognet {

using reflection::valueType;

/// States keep their type, so that they can be told by their names.
static argument withType(argument value, const valueType* type) {
    if (type && type->kind == valueType::enumeration) value.type = type;
    return value;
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
        return !of ? argument() : &of->type() == like ? withType(reflection::read(*field->type, place(*of, *field)), field->type) : ofOther(*of);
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
        if (of && !reflection::write(*field->type, place(*of, *field), value)) logError(std::string(field->name) + " holds " + std::string(field->type->name), of.get());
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
