#include "abilities/hook/grapplingHookTarget.h"
#include "abilities/hook/grapplingHookTargetsSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"
#include "platform/platform.h"

void grapplingHookTarget::tell(const ref<collider>& who, bool isThere) {
    const ref<sceneObject> whose = &who->object();
    const bool isMeant = grapplingHookTargetEnabled && layermaskToCheck.has(whose->layer()) && contains(tagsToCheck, whose->tag());
    if (isThere && !isMeant) return;                       // whoever was told hears the end, too, whatever he is by then
    const auto targets = partOf(whose, &playerComponentsManager::mainGrapplingHookTargetsSystem);
    if (!targets || contains(told, targets) == isThere) return;
    if (isThere) {
        told.push_back(targets);
        targets->addNewGrapplingHookTarget(&object().transform);
    } else {
        std::erase(told, targets);
        targets->removeNewGrapplingHookTarget(&object().transform);
    }
}
void grapplingHookTarget::switchedOff() {
    if (world().isClosing()) return;
    for (const auto& targets : std::exchange(told, {})) if (targets) targets->removeNewGrapplingHookTarget(&object().transform);
}
