// References and event bindings in data: paths become objects, components and assets, names become operations.
#include "platform/scene/asset.h"
#include "platform/scene/dataReader.h"
#include "platform/scene/inside/loader.h"
#include "platform/scene/scene.h"
#include <charconv>

using namespace reflection;

/// "doorSystem", or "doorSystem#2" for the second one.
componentKey::componentKey(std::string_view key) : type(findClass(key.substr(0, key.find('#')))) {
    if (type && !type->is(classOf<component>())) type = nullptr;
    if (const auto cut = key.find('#'); cut != key.npos) {
        ordinal = 0;
        std::from_chars(key.data() + cut + 1, key.data() + key.size(), ordinal);
    }
}

component* componentKey::find(const sceneObject& o) const {
    if (!type) return nullptr;
    if (type == &classOf<transform>()) return const_cast<transform*>(&o.transform);
    int remaining = ordinal;
    for (component* c : o.components())
        if (&c->type() == type && --remaining == 0) return c;
    return nullptr;
}

sceneObject* dataReader::objectAt(std::string_view path) {
    return path.starts_with("template:") ? loadPartialTemplate(path.substr(9)) : nullptr;
}

std::string dataReader::suggestedPath(std::string_view wrong) {
    if (!wrong.starts_with("template:")) return {};
    const auto knownTemplates = templateNames();
    const std::string closest = similarName(wrong.substr(9), {knownTemplates.begin(), knownTemplates.end()});
    return closest.empty() ? closest : "template:" + closest;
}

/// A path leads to an object. The class that is wanted picks the component, or "path:soundSource#2" names it.
objectBase* dataReader::resolveReference(std::string_view path, std::string_view className) {
    const classInfo* wanted = findClass(className);
    if (wanted && wanted->is(classOf<asset>())) {
        const auto found = loadAsset(*wanted, std::string(path));
        if (!found) reportFault("no " + std::string(className) + " can be made from a file");
        else if (const auto& a = static_cast<asset&>(*found); !a.isLoaded() && (a.fault_.empty() || isChecking)) {
            const std::string closest = a.closestExistingName();
            reportFault("'" + std::string(path) + "' could not be read"
                    + (!closest.empty() && closest != path ? ", did you mean '" + closest + "'?"
                                    : a.fault_.empty()     ? ""
                                                           : ": " + a.fault_));
        }
        return found.get();
    }
    const int faultsBefore = faultCount_;
    sceneObject* o = objectAt(path);
    componentKey namedKey;
    if (const auto cut = path.rfind(':'); !o && cut != path.npos && cut > 0 && path[cut - 1] != ':') {
        namedKey = componentKey(path.substr(cut + 1));
        if (namedKey.type) o = objectAt(path.substr(0, cut));
    }
    if (!o) {
        if (faultCount_ > faultsBefore) return nullptr;  // the reason is reported already
        const std::string closest = contains(templateNames(), path) ? "template:" + std::string(path) : suggestedPath(path);
        std::string hint;
        if (!closest.empty()) hint = ", did you mean '" + closest + "'?";
        else if (path.starts_with("scene:") && file_.starts_with("templates/"))
            hint = " in the template, and it knows no scene: what names others there stands in the scene, beside \"template\"";
        reportFault("there is no '" + std::string(path) + "'" + hint);
        return nullptr;
    }
    const bool acceptsAnyClass = className == typeNameOf<objectBase>();
    if (className == "sceneObject" || (acceptsAnyClass && !namedKey.type)) return o;
    component* c = namedKey.type ? namedKey.find(*o) : wanted ? o->first(*wanted) : nullptr;
    if (!c || (!acceptsAnyClass && !castByName(c, className))) {
        reportFault("'" + std::string(path) + "' has no " + (acceptsAnyClass ? "such component" : std::string(className)));
        return nullptr;
    }
    return c;
}

component* dataReader::componentBeingRead() {
    const pathScope* top = scope_;
    while (top && top->outer_) top = top->outer_;
    const sceneObject* o = top ? objectAt("") : nullptr;
    return o ? componentKey(top->name_).find(*o) : nullptr;
}

component* dataReader::readInlineComponent(const classInfo&, const refBase&, const dataNode&) {
    reportFault("only an object can have a component of its own");
    return nullptr;
}

/// What stands right where it is needed: { "itsClass": { settings } }. An asset lives as long as the program.
void dataReader::readInlineObject(const valueType& t, refBase& to, const dataNode& from) {
    const classInfo* wanted = findClass(t.name);
    const dataNode* part = from.size == 1 ? from.first : nullptr;
    const classInfo* namedClass = part && wanted ? findClass(part->key) : nullptr;
    if (!namedClass || !namedClass->is(*wanted) || !namedClass->table.makeObject) {
        std::vector<std::string_view> names;
        if (part && wanted)
            for (const classInfo* c : wanted->concreteClasses()) names.push_back(c->name.substr(c->name.rfind(':') + 1));
        return reportFault("expected a " + std::string(t.name) + ", found " + excerptOf(from) + (part ? suggestion(part->key, names) : ""));
    }
    const pathScope w(*this, part->key);
    objectBase* e = nullptr;
    if (namedClass->is(classOf<asset>())) {
        e = &asset::makePermanent(*namedClass, file_);
        readFields(*namedClass, dynamic_cast<void*>(e), *part);
    } else e = readInlineComponent(*namedClass, to, *part);
    if (e) to.pointer = castByName(e, t.name), to.id = e->id();
}

void dataReader::readReference(const valueType& t, refBase& to, const dataNode& from) {
    if (from.kind == dataNode::nothing) {
        to = {};
        return;
    }
    if (from.kind == dataNode::object) return readInlineObject(t, to, from);
    if (from.kind != dataNode::text) return reportFault("expected a path to a " + std::string(t.name) + ", found " + excerptOf(from));
    to = {};
    if (objectBase* e = resolveReference(from.asText(), t.name)) to.pointer = castByName(e, t.name), to.id = e->id();
}

// Events

/// How well an operation takes what an event passes (null: nothing); 0: not at all.
static int eventArgumentRank(const valueType* passed, const valueType* parameterType) {
    if (!parameterType) return passed ? 1 : 5;  // an argument that nobody takes is dropped
    if (!passed) return 0;
    const auto isNumber = [](const valueType& t) {
        return t.kind == valueType::integer || t.kind == valueType::real || t.kind == valueType::enumeration;
    };
    if (isNumber(*passed) && isNumber(*parameterType)) return passed->kind == parameterType->kind ? 5 : 3;
    if (passed->kind != valueType::reference || parameterType->kind != valueType::reference)
        return passed->kind == parameterType->kind && passed->name == parameterType->name ? 5 : 0;
    if (passed->name == parameterType->name) return 5;
    const classInfo *passedClass = findClass(passed->name), *parameterClass = findClass(parameterType->name);
    if (parameterType->name == typeNameOf<objectBase>() || (passedClass && parameterClass && passedClass->is(*parameterClass))) return 4;
    const auto isInterface = [](const classInfo& c) {
        return !c.is(classOf<component>()) && !c.is(classOf<asset>()) && &c != &classOf<sceneObject>();
    };
    if (!passedClass || !parameterClass || parameterClass->is(*passedClass)) return 2;
    return isInterface(*parameterClass) || isInterface(*passedClass) ? 2 : 0;  // what is passed may still be one
}

/// Assets with public fields are written as data, all others are files of their own kind.
static bool hasWrongEnding(const valueType& parameterType, std::string_view path) {
    const classInfo* wanted = findClass(parameterType.name);
    return wanted && wanted->is(classOf<asset>()) && path.ends_with(".json") != (wanted->table.fieldCount > 0);
}

/// How well a written argument suits what an operation takes; 0: not at all.
static int fixedArgumentRank(const valueType* parameterType, const dataNode& with) {
    if (!parameterType) return 0;
    switch (parameterType->kind) {
    case valueType::boolean: return with.kind == dataNode::boolean ? 4 : 0;
    case valueType::integer: return with.kind == dataNode::wholeNumber ? 4 : 0;
    case valueType::real: return with.isNumber() ? 3 : 0;
    case valueType::text: return with.kind == dataNode::text ? 4 : 0;
    case valueType::enumeration: return with.kind == dataNode::text ? 3 : with.kind == dataNode::wholeNumber ? 2 : 0;
    case valueType::reference:
        return with.kind == dataNode::text                                        ? (hasWrongEnding(*parameterType, with.asText()) ? 1 : 2)
                : with.kind == dataNode::object || with.kind == dataNode::nothing ? 4
                                                                                  : 0;
    case valueType::vector2: return with.kind == dataNode::list && with.size == 2 ? 4 : 0;
    case valueType::vector3: return with.kind == dataNode::list && with.size == 3 ? 4 : 0;
    case valueType::rotation:
    case valueType::color: return with.kind == dataNode::list ? 2 : 1;
    case valueType::layers: return with.kind == dataNode::list ? 1 : 0;
    default: return 0;
    }
}

template <class T>
static anyValue readArgumentAs(dataReader& r, const dataNode& from) {
    T value{};
    r.readValue(from, value);
    return anyValue(value);
}

anyValue dataReader::readArgument(const valueType& parameterType, const dataNode& with) {
    switch (parameterType.kind) {
    case valueType::boolean: return readArgumentAs<bool>(*this, with);
    case valueType::integer: return readArgumentAs<int>(*this, with);
    case valueType::real: return readArgumentAs<float>(*this, with);
    case valueType::text: return readArgumentAs<std::string>(*this, with);
    case valueType::vector2: return readArgumentAs<::vector2>(*this, with);
    case valueType::vector3: return readArgumentAs<::vector3>(*this, with);
    case valueType::rotation: return readArgumentAs<::rotation>(*this, with);
    case valueType::color: return readArgumentAs<::color>(*this, with);
    case valueType::layers: return readArgumentAs<layerMask>(*this, with);
    case valueType::enumeration: {
        int number = 0;
        readValue(parameterType, &number, with);
        return number;
    }
    default: {  // a reference; { "object": "path" } tells it from a text where both could be meant
        const dataNode* pathNode = with.kind == dataNode::object ? with.find("object") : &with;
        anyValue a = ref<objectBase>();
        if (!pathNode) {
            reportFault("expected { \"object\": \"path\" }");
            return a;
        }
        if (pathNode->kind == dataNode::text) a.asObject = resolveReference(pathNode->asText(), parameterType.name);
        return a;
    }
    }
}

bool dataReader::readListener(const valueType& t, binding& to, const dataNode& from) {
    const int faultsBefore = faultCount_;
    const dataNode *on = from.find("on"), *call = from.find("call"), *with = from.find("with");
    const bool isCall = from.kind == dataNode::object && call && call->kind == dataNode::text;
    if (!isCall || (on && on->kind != dataNode::text)) {
        reportFault("expected { \"on\": \"path\", \"call\": \"operation\" }, found " + excerptOf(from));
        return false;
    }
    for (const dataNode& part : from)
        if (part.key != "on" && part.key != "call" && part.key != "with") {
            const pathScope w(*this, part.key);
            reportFault("a listener has only on, call and with");
        }
    objectBase* const receiver = resolveReference(on ? on->asText() : "", typeNameOf<objectBase>());
    if (!receiver) return false;

    // "openDoors" of whoever has it, components first; "doorSystem.openDoors" or "sceneObject.setActive" says whose
    std::string_view name = call->asText();
    std::vector<objectBase*> candidates;
    const auto dot = name.find('.');
    auto* o = dynamic_cast<sceneObject*>(receiver);
    if (!o) candidates = {receiver};
    else if (dot == name.npos) {
        candidates.assign(o->components().begin(), o->components().end());
        candidates.push_back(o);
        candidates.push_back(&o->transform);
    } else if (name.substr(0, dot) == "sceneObject") candidates = {o};
    else if (component* c = componentKey(name.substr(0, dot)).find(*o)) candidates = {c};
    else {
        reportFault("'" + o->path() + "' has no " + std::string(name.substr(0, dot)));
        return false;
    }
    if (dot != name.npos) name.remove_prefix(dot + 1);

    int best = 0;
    std::vector<objectBase*> capableReceivers;
    const valueType* expectedType = nullptr;
    for (objectBase* e : candidates)
        for (const auto& [overload, offset] : e->type().overloads(name)) {
            if (overload->parameterType) expectedType = overload->parameterType;
            const int rank =
                    with ? fixedArgumentRank(overload->parameterType, *with) : eventArgumentRank(t.element, overload->parameterType);
            if (rank > 0) capableReceivers.push_back(e);
            if (rank > best) best = rank, to.target = e, to.operation = overload, to.baseOffset = offset;
        }
    if (!to.operation) {
        std::vector<std::string_view> knownOperations;
        for (const objectBase* e : candidates)
            for (const auto n : e->type().operationNames()) knownOperations.push_back(n);
        if (!contains(knownOperations, name)) reportFault("nothing there can " + std::string(name) + suggestion(name, knownOperations));
        else if (with)
            reportFault(std::string(name) + " does not take " + excerptOf(*with)
                    + (expectedType ? ", but " + std::string(expectedType->name) : "; leave out \"with\""));
        else if (t.element) reportFault(std::string(name) + " does not take " + std::string(t.element->name) + ", which the event passes");
        else
            reportFault("the event passes nothing, and " + std::string(name) + " takes " + std::string(expectedType->name)
                    + ": say which with \"with\"");
        return false;
    }
    const auto reportAmbiguous = [&](const objectBase& whose) {
        reportFault("which component shall " + std::string(name) + "? Name it: \"" + std::string(whose.type().name) + "."
                + std::string(name) + "\"");
    };
    const bool hasSiblings = o && o->components().size() > 1 && to.target != o;
    if (dot == name.npos && hasSiblings) {
        const auto otherReceiver =
                std::ranges::find_if(capableReceivers, [&](const objectBase* e) { return &e->type() != &to.target->type(); });
        if (classOf<component>().hasOperation(name)) reportAmbiguous(*to.target);
        // an operation that raises its event would call itself without end
        else if (otherReceiver != capableReceivers.end() && to.target == componentBeingRead()) reportAmbiguous(**otherReceiver);
    }
    to.passesEventArgument = !with;
    if (with) {
        const pathScope w(*this, "with");
        to.fixedArgument = readArgument(*to.operation->parameterType, *with);
        if (isChecking && with->kind == dataNode::text) noteNameForCheck(with->asText(), to.target.get(), name);
    }
    return faultCount_ == faultsBefore;
}
