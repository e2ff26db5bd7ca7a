#include "npc/brain/AIViewTriggerSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/physics/collider.h"

void AIViewTriggerSystem::created() {
    shape = object().get<collider>();
    if (shape) shape->setEnabled(false);
}
void AIViewTriggerSystem::frame() {
    if (!looks.mine()) return;
    const auto [come, gone] = before.look(shape, mainFindObjectivesSystem->layerToCheckTargets);
    if (!checkTriggerEnabled) return;
    if (onTriggerExit) for (const auto& who : gone) {
        if (!who) continue;
        const ref<sceneObject> leaving = &who->object();
        mainFindObjectivesSystem->cancelCheckSuspect(leaving);
        if (useEvents) onTriggerExitEvent();
        if (useEvents && useOnTriggerExitEventWithObject) onTriggerExitEventWithObject(leaving);
    }
    if (onTriggerEnter) for (const auto& who : come) {
        if (!who) continue;
        const ref<sceneObject> entering = &who->object();
        mainFindObjectivesSystem->checkSuspect(entering);
        if (useEvents) onTriggerEnterEvent();
        if (useEvents && useOnTriggerEnterEventWithObject) onTriggerEnterEventWithObject(entering);
    }
}
