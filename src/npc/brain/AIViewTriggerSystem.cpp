#include "npc/brain/AIViewTriggerSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/physics/collider.h"

void AIViewTriggerSystem::created() {
    shape = object().get<collider>();
    if (shape) shape->setEnabled(false);
}
void AIViewTriggerSystem::frame() {
    if (!checkTimer.restartIfDue()) return;
    const auto [entered, exited] = detected.update(shape, mainFindObjectivesSystem->layerToCheckTargets);
    if (!checkTriggerEnabled) return;
    if (onTriggerExit) for (const auto& who : exited) {
        if (!who) continue;
        const ref<sceneObject> leaving = &who->object();
        mainFindObjectivesSystem->cancelCheckSuspect(leaving);
        if (useEvents) onTriggerExitEvent();
        if (useEvents && useOnTriggerExitEventWithObject) onTriggerExitEventWithObject(leaving);
    }
    if (onTriggerEnter) for (const auto& who : entered) {
        if (!who) continue;
        const ref<sceneObject> entering = &who->object();
        mainFindObjectivesSystem->checkSuspect(entering);
        if (useEvents) onTriggerEnterEvent();
        if (useEvents && useOnTriggerEnterEventWithObject) onTriggerEnterEventWithObject(entering);
    }
}
