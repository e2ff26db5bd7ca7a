#include "abilities/hook/grapplingHookTarget.h"
#include "abilities/hook/grapplingHookTargetsSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"

static const faults hooks[] = {{[](const grapplingHookTarget& its) { return its.tagsToCheck.empty(); }, "it is for nobody: say tagsToCheck"}};

static ref<grapplingHookTargetsSystem> targetsOf(const ref<sceneObject>& character) { return partOf(character, &playerComponentsManager::mainGrapplingHookTargetsSystem); }

void grapplingHookTarget::triggerEntered(ref<collider> who) {
    const ref<sceneObject> whose = &who->object();
    const bool isMeant = grapplingHookTargetEnabled && layermaskToCheck.has(whose->layer()) && contains(tagsToCheck, whose->tag());
    if (!isMeant || !inside.enter(who, whose)) return;
    if (const auto targets = targetsOf(whose)) targets->addNewGrapplingHookTarget(&object().transform);
}
/// Whoever was told hears the end, too, whatever he is by then.
void grapplingHookTarget::triggerLeft(ref<collider> who) { if (inside.leave(who)) allLeave({&who->object()}); }
void grapplingHookTarget::switchedOff() {
    const auto all = inside.all();
    inside.clear();
    if (!world().isClosing()) allLeave(all);
}
void grapplingHookTarget::allLeave(const std::vector<ref<sceneObject>>& characters) {
    for (const auto& whose : characters) if (const auto targets = targetsOf(whose)) targets->removeNewGrapplingHookTarget(&object().transform);
}
