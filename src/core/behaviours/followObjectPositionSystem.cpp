#include "core/behaviours/followObjectPositionSystem.h"

void followObjectPositionSystem::start() {
    if (std::exchange(initialized, true)) return;
    if (!mainTransform) mainTransform = &object().transform;
    objectToFollowLocated = bool(objectToFollow);
}

void followObjectPositionSystem::follow() {
    if (!followObjectActive || !objectToFollowLocated || !objectToFollow) return;  // off, or gone
    if (followPosition) mainTransform->setPosition(objectToFollow->position());
    if (followRotation) mainTransform->setRotation(objectToFollow->rotation());
    if (showDebugPrint) logInformation("Following target active", this);
}
