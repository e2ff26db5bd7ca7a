#include "character/traversal/characterZone.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"
#include "platform/scene/scene.h"
#include <typeinfo>

static const faults zones[] = {{[](const characterZone& zone) { return zone.tagToCheck.empty(); }, "it is for nobody: say tagToCheck"}};

void characterZone::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> character = &col->object();
    if (!(isEnter ? isZoneActive() && character->hasTag(tagToCheck) && zoneOccupants.enter(col, character) : zoneOccupants.leave(col)))
        return;
    tell(character, isEnter);
}

void characterZone::tell(const ref<sceneObject>& character, bool isEnter) {
    currentPlayer = character;
    handleEnterOrLeave(character, isEnter);
    if (isEnter || !resetsWhoLeaves()) return;
    for (const auto& other : world().all<characterZone>()) {
        characterZone& zone = *other;
        if (&zone != this && typeid(zone) == typeid(*this) && zone.zoneOccupants.has(character)) zone.tell(character, true);
    }
}

void characterZone::handleDepartures(const std::vector<ref<sceneObject>>& characters) {
    for (const auto& character : characters) tell(character, false);
}

void characterZone::switchedOff() {
    const auto characters = zoneOccupants.all();
    zoneOccupants.clear();
    handleDepartures(characters);
}
