#include "npc/brain/AIViewTriggerSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/physics/collider.h"

void AIViewTriggerSystem::created() {
    viewCollider = object().get<collider>();
    if (viewCollider) viewCollider->setEnabled(false);
}

void AIViewTriggerSystem::frame() {
    if (!checkTimer.restartIfDue()) return;
    const auto [entered, exited] = collidersInView.update(viewCollider, mainFindObjectivesSystem->layerToCheckTargets);
    if (!checkTriggerEnabled) return;
    if (onTriggerExit)
        for (const auto& other : exited) {
            if (!other) continue;
            const ref<sceneObject> leaving = &other->object();
            mainFindObjectivesSystem->cancelCheckSuspect(leaving);
            if (useEvents) onTriggerExitEvent();
            if (useEvents && useOnTriggerExitEventWithObject) onTriggerExitEventWithObject(leaving);
        }
    if (onTriggerEnter)
        for (const auto& other : entered) {
            if (!other) continue;
            const ref<sceneObject> entering = &other->object();
            mainFindObjectivesSystem->checkSuspect(entering);
            if (useEvents) onTriggerEnterEvent();
            if (useEvents && useOnTriggerEnterEventWithObject) onTriggerEnterEventWithObject(entering);
        }
}
