/*
 * Reads and writes the fields that an object shares, and runs the operations that others may call
 * on it. `sharedField` resolves a name to a type and an address, and `stateOf` and `apply` use it
 * for each entry of `shares`. Values travel without names, so both sides need the same list in the
 * same order. `dataLoaded` tries the same lookups early and logs names that lead nowhere.
 */
#include "platform/network/inside/sharedFields.h"
#include "platform/network/sharedObject.h"
#include "platform/reflection/allClasses.h"
#include "platform/reflection/fieldValues.h"

namespace network {

/// "roomEnemy.healthAmount" of an object.
struct sharedField {
    const reflection::valueType* type = nullptr;
    void* data = nullptr;

    sharedField(const sharedObject& target, std::string_view name) {
        // Without a dot the whole name is taken for a class, and the field stays unresolved:
        // `read` then gives an empty value, which keeps its place in the list, and `write` does
        // nothing.
        const std::size_t dotIndex = std::min(name.rfind('.'), name.size());
        const classInfo* const componentClass = findClass(name.substr(0, dotIndex));
        component* const c = componentClass ? target.object().first(*componentClass) : nullptr;
        const reflection::field* const f = c && dotIndex < name.size() ? c->type().findField(name.substr(dotIndex + 1)) : nullptr;
        if (!f || f->type->kind == reflection::valueType::reference) return;  // each game has its own objects
        type = f->type;
        // The cast to `void*` finds the start of the complete object, from which the offset
        // counts.
        data = static_cast<char*>(dynamic_cast<void*>(c)) + f->offset;
    }

    anyValue read() const { return type ? reflection::read(*type, data) : anyValue(); }

    void write(const anyValue& a) const {
        if (type) reflection::write(*type, data, a);
    }
};

sharedState stateOf(const sharedObject& s) {
    sharedState state;
    state.active = s.object().isActive();
    for (const std::string& name : s.shares) state.fields.push_back(sharedField(s, name).read());
    return state;
}

void apply(const sharedState& state, sharedObject& s) {
    for (std::size_t i = 0; i < std::min(state.fields.size(), s.shares.size()); ++i) sharedField(s, s.shares[i]).write(state.fields[i]);
    // Comes last, so that whatever reacts to the activation finds the new values.
    s.object().setActive(state.active);
}

static bool hasOperation(const sharedObject& s, const std::string& operation) {
    return std::ranges::any_of(s.object().components(), [&](const component* c) { return c->type().hasOperation(operation); });
}

void handleRemoteCall(sharedObject& s, const std::string& operation, const anyValue& value) {
    if (!contains(s.calls, operation)) return;
    const ref<sceneObject> object = &s.object();
    // An operation may remove components or the object itself, hence the copied list and the
    // checks after each call.
    for (component* c : std::vector(object->components())) {
        const auto found = c->type().findOperation(operation, value);
        if (found.operation && conversionQuality(found.operation->parameterType, value) >= 3 && !c->isRemoved())
            callOperation(*c, found, value);
        if (!object) return;
    }
}

}

/// Tells of wrong names: others would never hear of them.
void sharedObject::dataLoaded() {
    for (const std::string& name : shares)
        if (network::sharedField(*this, name).read().kind == anyValue::none)
            logError("shares: \"" + name + "\" is nothing beside it that can be told", this);
    for (const std::string& name : calls)
        if (!network::hasOperation(*this, name)) logError("calls: nothing beside it can \"" + name + "\"", this);
}
