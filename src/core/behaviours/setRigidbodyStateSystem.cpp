/*
 * Frees the listed bodies from kinematic control and pushes them by a force or an explosion. All
 * of it goes through makeDynamic, since a kinematic body does not answer to forces.
 */
#include "core/behaviours/setRigidbodyStateSystem.h"
#include "platform/physics/rigidBody.h"

/// The object's body, free to move.
ref<rigidBody> setRigidbodyStateSystem::makeDynamic(ref<sceneObject> o) {
    // Gives null for an empty entry or an object without a body, which the callers skip.
    const auto body = o ? o->get<rigidBody>() : nullptr;
    if (body && body->isKinematic) body->setKinematic(false);
    return body;
}

void setRigidbodyStateSystem::setKinematicState(bool) {
    for (const auto& o : rigidbodyList) makeDynamic(o);
}

void setRigidbodyStateSystem::addForce(ref<transform> forceDirection) {
    // Without a direction the bodies stay as they are, whereas addForceToThis frees its body even
    // then.
    if (!forceDirection) return;
    // The transform's own up is scaled: (0, 1, 0) with forceAmount 50 pushes by (0, 50, 0).
    for (const auto& o : rigidbodyList)
        if (const auto body = makeDynamic(o)) body->addForce(forceDirection->up() * forceAmount, forceMode);
}

void setRigidbodyStateSystem::addExplosiveForce(ref<transform> explosionCenter) {
    if (!explosionCenter) return;
    for (const auto& o : rigidbodyList)
        if (const auto body = makeDynamic(o))
            body->addExplosionForce(forceAmount, explosionCenter->position(), explosionRadius, explosioUpwardAmount, forceMode);
}

void setRigidbodyStateSystem::addForceToThis(ref<transform> forceDirection) {
    const auto body = makeDynamic(&object());
    if (body && forceDirection) body->addForce(forceDirection->up() * forceAmount, forceMode);
}
