#include "core/behaviours/particleCollisionDetection.h"
#include "platform/graphics/particles.h"

void particleCollisionDetection::particlesHit(const particleHits& hits) {
    if (!detectionEnabled || hits.other == &object()) return;  // somebody else's particles
    if (debugCollisionPrintActive) logInformation(toText(static_cast<int>(hits.points.size())), this);
    if (hits.points.empty() || !hits.other) return;
    if (useLayermaskOnObjectsDetected && !layermaskToCheck.has(hits.other->layer())) return;
    const vector3 position = hits.points.front();
    const std::string name = hits.other->name;
    if (useEventOnCollision) eventOnCollision(position);
    if (useEventOnCollisionWithSceneObject) eventOnCollisionWithSceneObject(hits.other);
    if (!debugCollisionPrintActive) return;
    logInformation("(" + toText(position.x) + ", " + toText(position.y) + ", " + toText(position.z) + ")", this);
    logInformation("Particle Collision Detected with object " + name, this);
}
