#include "character/traversal/characterZone.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"

static const faults zones[] = {{[](const characterZone& its) { return its.tagToCheck.empty(); }, "it is for nobody: say tagToCheck"}};

void characterZone::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> who = &col->object();
    if (!(isEnter ? isZoneActive() && who->hasTag(tagToCheck) && inside.enter(col, who) : inside.leave(col))) return;
    currentPlayer = who;
    setZoneState(who, isEnter);
}
void characterZone::leaveAll(const std::vector<ref<sceneObject>>& characters) {
    for (const auto& character : characters) {
        currentPlayer = character;
        setZoneState(character, false);
    }
}
void characterZone::switchedOff() {
    const auto characters = inside.all();
    inside.clear();
    leaveAll(characters);
}
