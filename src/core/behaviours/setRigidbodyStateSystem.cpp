#include "core/behaviours/setRigidbodyStateSystem.h"
#include "platform/physics/rigidBody.h"

/// The object's body, free to move.
ref<rigidBody> setRigidbodyStateSystem::releaseBody(ref<sceneObject> o) {
    const auto body = o ? o->get<rigidBody>() : nullptr;
    if (body && body->isKinematic) body->setKinematic(false);
    return body;
}

void setRigidbodyStateSystem::setKinematicState(bool) {
    for (const auto& o : rigidbodyList) releaseBody(o);
}

void setRigidbodyStateSystem::addForce(ref<transform> forceDirection) {
    if (!forceDirection) return;
    for (const auto& o : rigidbodyList)
        if (const auto body = releaseBody(o)) body->addForce(forceDirection->up() * forceAmount, forceMode);
}

void setRigidbodyStateSystem::addExplosiveForce(ref<transform> explosionCenter) {
    if (!explosionCenter) return;
    for (const auto& o : rigidbodyList)
        if (const auto body = releaseBody(o))
            body->addExplosionForce(forceAmount, explosionCenter->position(), explosionRadius, explosioUpwardAmount, forceMode);
}

void setRigidbodyStateSystem::addForceToThis(ref<transform> forceDirection) {
    const auto body = releaseBody(&object());
    if (body && forceDirection) body->addForce(forceDirection->up() * forceAmount, forceMode);
}
