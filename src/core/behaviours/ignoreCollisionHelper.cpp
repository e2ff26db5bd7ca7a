#include "core/behaviours/ignoreCollisionHelper.h"
#include "core/behaviours/ignoreCollisionSystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"

void ignoreCollisionHelper::collisionEntered(const collision& c) {
    if (!collisionCheckEnabled || !c.otherObject || !layerToIgnore.has(c.otherObject->layer())) return;
    if (!mainCollider) mainCollider = object().get<collider>();
    if (mainCollider && c.other) mainCollider->ignore(c.other);
}

void ignoreCollisionSystem::activateIgnoreCollision(ref<collider> objectToIgnore) {
    if (!objectToIgnore) return;
    for (const auto& own : useColliderList ? colliderList : std::vector{mainCollider})
        if (own) own->ignore(objectToIgnore);
}
