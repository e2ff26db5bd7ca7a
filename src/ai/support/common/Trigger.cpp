/*
 * Turns colliders coming and going into enter and exit events, keeping entersCount in step with
 * the occupants so that the first and last can be told apart.
 */
#include "ai/support/common/Trigger.h"
#include "platform/physics/collider.h"

namespace PlixModules::PlixCommonGameLibrary::Gameplay {

void Trigger::triggerEntered(ref<collider> other) {
    if (!contains(tags, other->object().tag()) || !zoneOccupants.enter(other)) return;
    entersCount = static_cast<int>(zoneOccupants.all().size());
    if (entersCount < 2 || !invokeOnlyOnFirstEnter) onTriggerEnter();
}

void Trigger::triggerLeft(ref<collider> other) {
    if (zoneOccupants.leave(other)) handleOccupantLeft();
}

void Trigger::handleOccupantLeft() {
    if (--entersCount <= 0 || !invokeOnlyOnLastExit) onTriggerExit();
}

/// Who is destroyed or switched off inside sends no exit.
void Trigger::step() {
    // The count falls once for each one gone: if all three vanish together it runs 2, 1, 0, and
    // invokeOnlyOnLastExit lets only the last signal.
    for (std::size_t goneCount = zoneOccupants.removeInactive(&object()).size(); goneCount; --goneCount) handleOccupantLeft();
}

void Trigger::switchedOff() {
    zoneOccupants.clear();
    entersCount = 0;
}

}
