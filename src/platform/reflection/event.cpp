#include "platform/reflection/event.h"
#include "platform/log.h"

using namespace reflection;

void* castTo(objectBase* target, const classInfo* to) {
    const classInfo& from = target->type();
    return to && from.is(*to) ? static_cast<char*>(dynamic_cast<void*>(target)) + from.offsetOf(*to) : nullptr;
}

void* reflection::castByName(objectBase* target, std::string_view className) {
    return className == typeNameOf<objectBase>() ? target : ::castTo(target, findClass(className));
}

refBase reflection::refOf(const anyValue& a, std::string_view className) {
    refBase r;
    if (a.asObject) r.pointer = castByName(a.asObject.get(), className);
    if (r.pointer) r.id = a.asObject.id;
    return r;
}

const void* reflection::dataOf(const anyValue& a, const valueType& t) {
    return a.kind == anyValue::other && a.type == &t ? a.data.get() : nullptr;
}

float anyValue::number() const {
    return kind == real ? asFloat : kind == boolean ? asBool : kind == integer ? static_cast<float>(asInt) : 0;
}

template <>
bool reflection::to(const anyValue& a) {
    return a.number() != 0;
}

template <>
int reflection::to(const anyValue& a) {
    return a.kind == anyValue::integer ? a.asInt : toInt(a.number());
}

template <>
float reflection::to(const anyValue& a) {
    return a.number();
}

template <>
std::string reflection::to(const anyValue& a) {
    return a.asText;
}

template <>
vector3 reflection::to(const anyValue& a) {
    return a.kind == anyValue::vector ? a.asVector : vector3{};
}

const std::vector<binding>& eventBase::listeners() const {
    static const std::vector<binding> none;
    return listeners_ ? *listeners_ : none;
}

void eventBase::assign(std::vector<binding> l) { listeners_ = l.empty() ? nullptr : std::make_shared<std::vector<binding>>(std::move(l)); }

void eventBase::add(binding b) {
    auto list = listeners();
    list.push_back(std::move(b));
    assign(std::move(list));
}

void eventBase::remove(const ref<objectBase>& target) {
    auto list = listeners();
    std::erase_if(list, [&](const binding& b) { return b.target == target; });
    assign(std::move(list));
}

static bool resolveOperation(binding& b, std::string_view operation, const anyValue& exampleArgument) {
    if (!b.target) return false;
    const auto [found, offset] = b.target->type().findOperation(operation, exampleArgument);
    b.operation = found;
    b.baseOffset = offset;
    return found;
}

bool eventBase::bindForwardingArgument(const ref<objectBase>& target, std::string_view operation, const anyValue& exampleArgument) {
    binding b;
    b.target = target;
    if (!resolveOperation(b, operation, exampleArgument)) return false;
    add(std::move(b));
    return true;
}

bool eventBase::bindWithArgument(const ref<objectBase>& target, std::string_view operation, anyValue fixedArgument) {
    binding b;
    b.target = target;
    if (!resolveOperation(b, operation, fixedArgument)) return false;
    b.fixedArgument = std::move(fixedArgument);
    b.passesEventArgument = false;
    add(std::move(b));
    return true;
}

void eventBase::raise(const anyValue& eventArgument) const {
    const auto list = listeners_;
    for (const binding& b : *list)
        if (objectBase* target = b.target.get())
            callOperation(*target, {b.operation, b.baseOffset}, b.passesEventArgument ? eventArgument : b.fixedArgument);
}

void callOperation(objectBase& target, const classInfo::boundOperation& o, const anyValue& a) {
    constexpr int maxDepth = 200;
    static thread_local int depth = 0;
    static thread_local bool isRunaway = false;  // until the outermost call is over: each one on the way may have further listeners
    if (isRunaway) return;
    if (depth == maxDepth) {
        isRunaway = true;
        const std::string name(o.operation->name);
        return logError(name + " calls itself without end: let its event call another's, \"on\": \"path\" or \"class." + name + "\"",
                &target);
    }
    ++depth;
    try {
        o.operation->call(static_cast<char*>(dynamic_cast<void*>(&target)) + o.baseOffset, a, nullptr);
    } catch (...) { logException(&target); }
    if (!--depth) isRunaway = false;
}
