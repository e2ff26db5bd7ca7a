#pragma once
#include "platform/scene/component.h"

/// Named states that designers write: an event leads from one to another, and each says what happens when it begins, in every
/// frame and when it ends. Switched off, it hears and does nothing. A saved game keeps the state, and a loaded one enters it
/// anew, since doors and foes are as the scene has them: what is given once stands in `left` of the state before.
class eventMachine : public component {
public:
    struct transition {
        std::string event, to;
    };

    struct state {
        std::string Name;
        std::string passes;  ///< The variable that its events hand over.
        std::vector<shared<transition>> ways;
        event<ref<sceneObject>> entered, inEachFrame, left;
    };

    struct variable {
        std::string Name;
        ref<sceneObject> value;
    };

    std::vector<shared<state>> states;             ///< It begins in the first one.
    std::vector<shared<transition>> fromAnywhere;  ///< A state's own ways come first.
    std::vector<shared<variable>> variables;
    std::string currentState;

    void sendEvent(const std::string& name);
    void setVariable(const std::string& name, ref<sceneObject> value);  ///< One that it lacks is made.

    /// A loaded game goes on in that state: it is entered at the start in place of the first one.
    void resume(const std::string& name) {
        if (currentState.empty()) savedState = name;
    }

    const std::string& stateToSave() const { return currentState.empty() ? savedState : currentState; }  ///< None before its first start.

    void ShowWarning(const std::string& name) { sendEvent(name); }

    void LookAt(ref<sceneObject> target);  ///< Turns its own object there.

protected:
    void start() override;
    void frame() override;

private:
    void enter(const std::string& name);
    void raise(event<ref<sceneObject>> state::*, const shared<state>&) const;
    std::string savedState;
};
