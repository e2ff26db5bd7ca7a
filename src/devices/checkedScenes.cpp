#include "core/behaviours/eventTriggerSystem.h"
#include "core/behaviours/simpleEventSystem.h"
#include "devices/world/doorSystem.h"
#include "devices/world/fallingPlatform.h"
#include "devices/world/jumpPlatform.h"
#include "platform/physics/collider.h"
#include "platform/scene/checkedScenes.h"
#include "ui/hud/infoPanelOnScreenSystem.h"

// `--check-data` tells what does nothing as it is set: a story stops there without a word.

using objects = std::vector<sceneObject*>;
static const checkedScenes steps([](const objects& all) {
    return checkedScenes::wrong<simpleEventSystem>(all, [](const auto& step) { return step.useEventsOnActivateAndDisabled && step.regularEventToCall.hasListener(); },
        "simpleEventSystem.regularEventToCall: nobody calls it without \"useEventsOnActivateAndDisabled\": false");
});
static bool isZone(const component& its) { const auto zone = its.object().get<collider>(); return zone && zone->isTrigger(); }
static bool waits(const eventTriggerSystem& its, bool forSomebody) {
    const bool isForSomebody = its.useTagToTrigger || its.useObjectToTrigger || its.justCallOnTrigger;
    return isForSomebody == forSomebody && !its.triggeredByButton && !its.triggerEventAtStart;
}
static const checkedScenes zones([](const objects& all) {
    return checkedScenes::wrong<eventTriggerSystem>(all, [](const auto& its) { return isZone(its) && waits(its, false); },
        "eventTriggerSystem: nobody who comes sets it off: say \"useTagToTrigger\": true, for a tagList too, \"useObjectToTrigger\" or \"justCallOnTrigger\"; or \"triggeredByButton\": true, if something calls its activateEvent");
});
static const checkedScenes solidZones([](const objects& all) {
    return checkedScenes::wrong<eventTriggerSystem>(all, [](const auto& its) { return !isZone(its) && waits(its, true) && !its.eventList.empty(); },
        "eventTriggerSystem: nobody can walk into it: add \"boxCollider\": { \"isTrigger\": true }");
});
static const checkedScenes doors([](const objects& all) {
    return checkedScenes::wrong<doorSystem>(all, [](const auto& door) { return !door.useEventOnOpenAndClose && (door.openEvent.hasListener() || door.closeEvent.hasListener()); },
        "doorSystem: nobody calls its openEvent and closeEvent without \"useEventOnOpenAndClose\": true");
});
static const checkedScenes shutDoors([](const objects& all) {
    return checkedScenes::wrong<doorSystem>(all, [](const auto& door) { return door.doorTypeInfo == doorSystem::doorType::trigger && door.tagListToOpen.empty() && isZone(door); },
        "doorSystem: it opens to nobody: say to whom in its tagListToOpen, or \"doorTypeInfo\": \"button\" if a switch opens it");
});
static const checkedScenes pads([](const objects& all) {
    return checkedScenes::wrong<jumpPlatform>(all, [](const auto& pad) { return !pad.useWithPlayer && !pad.useWithNPC && !pad.useWithVehicles && !pad.useWithAnyRigidbody; },
        "jumpPlatform: it throws nobody: say \"useWithPlayer\": true, or who else");
});
static const checkedScenes plates([](const objects& all) {
    return checkedScenes::wrong<fallingPlatform>(all, [](const auto& plate) { return !plate.fallInTouch && !plate.fallInTime; }, "fallingPlatform: it never falls without \"fallInTouch\" or \"fallInTime\": true");
});
static const checkedScenes hints([](const objects& all) {
    return checkedScenes::wrong<infoPanelOnScreenSystem>(all, [](const auto& hint) { return hint.tagsToCheck.empty(); }, "infoPanelOnScreenSystem: nobody reads it: its tagsToCheck are empty");
});
