#include "blocks/ground.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

bool findSolid(vector3 from, vector3 direction, rayHit& found, float length, layerMask layers) {
    constexpr float past = 0.001f;             // a trigger that holds the start of a ray is not met again
    const vector3 along = normalized(direction);
    float gone = 0;
    for (rayHit hit; castRay(from, along, hit, length - gone, layers);) {
        gone += hit.distance;
        if (!hit.collider->isTrigger) {
            found = hit;
            found.distance = gone;
            return true;
        }
        gone += past;
        from = hit.point + along * past;
        if (gone >= length) break;
    }
    return false;
}
bool findSolid(vector3 from, float radius, vector3 direction, rayHit& found, float length, layerMask layers) {
    rayHit first;
    if (!castSphere(from, radius, direction, first, length, layers)) return false;
    if (!first.collider->isTrigger) {
        found = first;
        return true;
    }
    for (const rayHit& hit : castSphereAll(from, radius, direction, length, layers))
        if (hit.distance > 0 && !hit.collider->isTrigger) {
            found = hit;
            return true;
        }
    return false;
}
bool isLoose(const ref<rigidBody>& body) { return body && !body->isKinematic; }
