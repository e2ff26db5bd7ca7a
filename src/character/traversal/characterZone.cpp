#include "character/traversal/characterZone.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"

static const faults zones[] = {{[](const characterZone& its) { return its.tagToCheck.empty(); }, "it is for nobody: say tagToCheck"}};

void characterZone::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> who = &col->object();
    if (!(isEnter ? takesWhoComes() && who->hasTag(tagToCheck) && inside.enter(col, who) : inside.leave(col))) return;
    currentPlayer = who;
    change(who, isEnter);
}
void characterZone::allLeave(const std::vector<ref<sceneObject>>& characters) {
    for (const auto& who : characters) {
        currentPlayer = who;
        change(who, false);
    }
}
void characterZone::switchedOff() {
    const auto characters = inside.all();
    inside.clear();
    allLeave(characters);
}
