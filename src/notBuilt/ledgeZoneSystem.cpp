// Deleted by whoever builds these.
#include "character/traversal/ledgeZoneSystem.h"
void ledgeZoneSystem::checkTriggerInfo(ref<collider>, bool) {}
void ledgeZoneSystem::triggerEntered(ref<collider>) {}
void ledgeZoneSystem::triggerLeft(ref<collider>) {}
