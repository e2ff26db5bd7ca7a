/*
 * Passes a report of particle hits on to the events that are switched on, unless it concerns its
 * own object, holds no points or fails the layer mask.
 */
#include "core/behaviours/particleCollisionDetection.h"
#include "platform/graphics/particles.h"

void particleCollisionDetection::particlesHit(const particleHits& hits) {
    if (!detectionEnabled || hits.hitObject == &object()) return;  // somebody else's particles
    if (debugCollisionPrintActive) logInformation(toText(static_cast<int>(hits.points.size())), this);
    if (hits.points.empty() || !hits.hitObject) return;
    if (useLayermaskOnObjectsDetected && !layermaskToCheck.has(hits.hitObject->layer())) return;
    const vector3 position = hits.points.front();
    // Name and place are copied before the events, because a listener may destroy the object that
    // was hit and the log below still needs them.
    const std::string name = hits.hitObject->name;
    if (useEventOnCollision) eventOnCollision(position);
    if (useEventOnCollisionWithSceneObject) eventOnCollisionWithSceneObject(hits.hitObject);
    if (!debugCollisionPrintActive) return;
    logInformation("(" + toText(position.x) + ", " + toText(position.y) + ", " + toText(position.z) + ")", this);
    logInformation("Particle Collision Detected with object " + name, this);
}
