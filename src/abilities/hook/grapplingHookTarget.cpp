#include "abilities/hook/grapplingHookTarget.h"
#include "abilities/hook/grapplingHookTargetsSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"

static const faults hooks[] = {
        {[](const grapplingHookTarget& target) { return target.tagsToCheck.empty(); }, "it is for nobody: say tagsToCheck"}};

static ref<grapplingHookTargetsSystem> targetsSystemOf(const ref<sceneObject>& character) {
    return partOf(character, &playerComponentsManager::mainGrapplingHookTargetsSystem);
}

void grapplingHookTarget::triggerEntered(ref<collider> other) {
    const ref<sceneObject> character = &other->object();
    const bool isValid = grapplingHookTargetEnabled && layermaskToCheck.has(character->layer()) && contains(tagsToCheck, character->tag());
    if (!isValid || !zoneOccupants.enter(other, character)) return;
    if (const auto targets = targetsSystemOf(character)) targets->addNewGrapplingHookTarget(&object().transform);
}

/// Without checks: his layer or tag may have changed inside.
void grapplingHookTarget::triggerLeft(ref<collider> other) {
    if (zoneOccupants.leave(other)) removeAsTargetOf({&other->object()});
}

void grapplingHookTarget::switchedOff() {
    const auto all = zoneOccupants.all();
    zoneOccupants.clear();
    if (!world().isClearing()) removeAsTargetOf(all);
}

void grapplingHookTarget::removeAsTargetOf(const std::vector<ref<sceneObject>>& characters) {
    for (const auto& character : characters)
        if (const auto targets = targetsSystemOf(character)) targets->removeNewGrapplingHookTarget(&object().transform);
}
