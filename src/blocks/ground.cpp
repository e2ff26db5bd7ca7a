#include "blocks/ground.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

/// The nearest is mostly solid; only behind a trigger all the others are asked for.
template <class All> static bool findBehindTriggers(const rayHit& nearest, All all, rayHit& found) {
    if (!nearest.collider->isTrigger) {
        found = nearest;
        return true;
    }
    for (const rayHit& hit : all())
        if (hit.distance > 0 && !hit.collider->isTrigger) {
            found = hit;
            return true;
        }
    return false;
}
bool findSolid(vector3 from, vector3 direction, rayHit& found, float length, layerMask layers) {
    rayHit nearest;
    return castRay(from, direction, nearest, length, layers)
        && findBehindTriggers(nearest, [&] { return castRayAll(from, direction, length, layers); }, found);
}
bool findSolid(vector3 from, float radius, vector3 direction, rayHit& found, float length, layerMask layers) {
    rayHit nearest;
    return castSphere(from, radius, direction, nearest, length, layers)
        && findBehindTriggers(nearest, [&] { return castSphereAll(from, radius, direction, length, layers); }, found);
}
bool findSolid(vector3 end, vector3 otherEnd, float radius, vector3 direction, rayHit& found, float length, layerMask layers) {
    rayHit nearest;
    return castCapsule(end, otherEnd, radius, direction, nearest, length, layers)
        && findBehindTriggers(nearest, [&] { return castCapsuleAll(end, otherEnd, radius, direction, length, layers); }, found);
}
void lowerToGround(transform& mark, vector3 up, layerMask layers) {
    rayHit ground;
    if (findSolid(mark.position() + up, -up, ground, 2, layers)) mark.setPosition(ground.point + up * 0.05f);
}
bool isLoose(const ref<rigidBody>& body) { return body && !body->isKinematic; }
