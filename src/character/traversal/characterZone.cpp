#include "character/traversal/characterZone.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"

static const faults zones[] = {{[](const characterZone& zone) { return zone.tagToCheck.empty(); }, "it is for nobody: say tagToCheck"}};

void characterZone::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> character = &col->object();
    if (!(isEnter ? isZoneActive() && character->hasTag(tagToCheck) && zoneOccupants.enter(col, character) : zoneOccupants.leave(col)))
        return;
    currentPlayer = character;
    handleEnterOrLeave(character, isEnter);
}

void characterZone::handleDepartures(const std::vector<ref<sceneObject>>& characters) {
    for (const auto& character : characters) {
        currentPlayer = character;
        handleEnterOrLeave(character, false);
    }
}

void characterZone::switchedOff() {
    const auto characters = zoneOccupants.all();
    zoneOccupants.clear();
    handleDepartures(characters);
}
