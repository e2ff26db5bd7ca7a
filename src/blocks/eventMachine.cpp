/*
 * Runs the states by name: `sendEvent` looks for a way, `enter` switches the state, and `raise`
 * calls its events with the variable that the state names. A start takes the saved state if the
 * list still has it, else the first.
 */
#include "blocks/eventMachine.h"
#include "blocks/named.h"

void eventMachine::start() {
    if (!currentState.empty() || states.empty()) return;
    const auto saved = firstNamed(states, savedState);  // none: nothing was saved, or it has other states now
    enter(std::string((saved ? saved : states.front())->Name));
}

void eventMachine::frame() {
    if (const auto current = firstNamed(states, currentState)) raise(&state::inEachFrame, current);
}

void eventMachine::sendEvent(const std::string& name) {
    if (!isEnabled()) return;
    start();  // who sends it may have started before
    const auto current = firstNamed(states, currentState);
    // The first match decides: if its target is missing, `enter` only warns and `fromAnywhere`
    // isn't tried.
    for (const auto* ways : {current ? &current->ways : nullptr, &fromAnywhere})
        if (const auto found = ways ? firstNamed(*ways, name, &transition::event) : nullptr) return enter(std::string(found->to));
}

void eventMachine::setVariable(const std::string& name, ref<sceneObject> value) {
    auto v = firstNamed(variables, name);
    if (!v) variables.push_back(v = std::make_shared<variable>(variable{name, {}}));
    v->value = value;
}

void eventMachine::LookAt(ref<sceneObject> target) {
    if (target) object().transform.lookAt(target->transform.position());
}

void eventMachine::enter(const std::string& name) {
    const auto previous = firstNamed(states, currentState), next = firstNamed(states, name);
    if (!next) return logWarning("there is no state \"" + name + "\"", this);
    currentState = name;  // its events may lead on
    if (previous) raise(&state::left, previous);
    // If `left` of A, on the way to B, sends an event that leads from B to C, C is entered
    // already, and B's `entered` must not follow.
    if (currentState == name) raise(&state::entered, next);
}

void eventMachine::raise(event<ref<sceneObject>> state::*eventMember, const shared<state>& source) const {
    // Without such a variable, listeners get an empty reference.
    const auto v = firstNamed(variables, source->passes);
    ((*source).*eventMember)(v ? v->value : ref<sceneObject>());
}
