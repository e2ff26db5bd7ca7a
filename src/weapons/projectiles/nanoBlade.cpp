#include "weapons/projectiles/nanoBlade.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

void nanoBlade::checkObjectDetected(ref<collider> col) {
    const vector3 velocity = mainRigidbody ? mainRigidbody->velocity() : vector3();
    if (!arriveAt(col)) return;
    transform& own = object().transform;
    const bool inLimb = applyDamage::attachObjectToSurfaceFound(&objectToDamage->transform, &own, own.position(), true);
    if (inLimb && applyDamage::checkIfDead(objectToDamage)) {
        own.setParent({});
        flyOn(velocity);
    } else {
        if (!own.parent()) own.setParent(&objectToDamage->transform);
        checkProjectilesParent();
    }
    affectTarget();
}
