#include "platform/physics/navigationGround.h"
#include "platform/physics/inside/physicsSystem.h"

void navigationGround::install() { physicsSystem::get(); }

void navigationGround::watchChanges() { physicsSystem::get().watchNavigationChanges(); }

std::vector<bounds> navigationGround::takeChanges() { return physicsSystem::get().takeNavigationChanges(); }

void navigationGround::markObstacleDirty(sceneObject& o) { physicsSystem::get().markNavigationObstacleDirty(o); }

void navigationGround::addTriangles(vector3 low, vector3 high, std::vector<vector3>& corners) {
    const btVector3 from = toBullet(low), to = toBullet(high);
    std::vector<const physicsCollider*> groundColliders;
    physicsSystem::get().flushedTree().eachInBox(layerMask::all, from, to, [&](const physicsCollider& c) {
        if (c.isNavigationGround) groundColliders.push_back(&c);
    });
    std::sort(groundColliders.begin(), groundColliders.end(), [](auto* a, auto* b) { return a->serial < b->serial; });
    for (const physicsCollider* c : groundColliders) c->addTriangles(from, to, corners);
}

float navigationGround::distanceBelow(vector3 point, float maxDistance) {
    const btVector3 above = toBullet(point), down(0, -1, 0);
    float found = -1;
    physicsSystem::get().flushedTree().eachAlongRay(layerMask::all, above, down, maxDistance, [&](const physicsCollider& c, float length) {
        btVector3 normal;
        const float hitDistance = c.isNavigationGround ? c.castRay(above, down, length, normal) : -1;
        return hitDistance < 0 ? length : found = hitDistance;
    });
    return found;
}
